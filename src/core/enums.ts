/** The numbers that servers and events use for kinds of changes and records. */

/** What has happened to an errand's value: the field `updateType` of the events that update dependent fields. */
export const updateTypes = { CREATED: 1, UPDATED: 2, DELETED: 3 } as const

/** The server's numbers for the types of records that can have comments. */
export const refTypes = { ERRAND: 40, OPERATIONSMANAGEMENTTASK: 73 } as const
