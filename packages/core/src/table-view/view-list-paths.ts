/** For each kind of Table View the address of its list; everything about one view stands below it. */
export const VIEW_LIST_PATHS = {
  board: '/custom-data/api/board-views',
  calendar: '/custom-data/api/calendar-views',
  dataset: '/custom-data/api/dataset-views',
} as const;

export type TableViewKind = keyof typeof VIEW_LIST_PATHS;
