/** Numbers that stand for a kind, shared by errands and comments. */

/** What happened to an errand's value; travels as `updateType` in the events on which dependent fields act. */
export const updateTypes = { CREATED: 1, UPDATED: 2, DELETED: 3 } as const

/** The server's numbers for the records that comments belong to. */
export const refTypes = { ERRAND: 40, OPERATIONSMANAGEMENTTASK: 73 } as const
