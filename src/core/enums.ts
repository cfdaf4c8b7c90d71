/** Numbers that stand for kinds of changes and types of records, in events and on the servers. */

/** The kinds of changes to an errand's value, as in the field `updateType` of events. */
export const updateTypes = { CREATED: 1, UPDATED: 2, DELETED: 3 } as const

/** The server's numbers for the types of records that can have comments. */
export const refTypes = { ERRAND: 40, OPERATIONSMANAGEMENTTASK: 73 } as const
