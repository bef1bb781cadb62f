/** The address of the list of each kind of view. The requests for a single view are below it. */
export const VIEW_LIST_PATHS = {
  board: '/custom-data/api/board-views',
  calendar: '/custom-data/api/calendar-views',
  dataset: '/custom-data/api/dataset-views',
} as const;

export type TableViewKind = keyof typeof VIEW_LIST_PATHS;
