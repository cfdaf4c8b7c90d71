/** The kinds of records from which an errand can be created, with the numbers that the server uses for them. */
export const errandCreator = {
  refType: {
    ERRAND: 1,
    OPERATIONS_MANAGEMENT_TASK_INSTANCE: 2,
    CLEANING_WORK_SHIFT_INSTANCE: 3,
    SURVEY_INSTANCE: 4,
  },
} as const
