/** The ways of showing the items of a node. */
export const PANE_VIEWS = [
  { value: 'table', label: '表格' },
  { value: 'json', label: 'JSON' },
  { value: 'schema', label: '結構' },
  { value: 'files', label: '檔案' },
] as const;

export type PaneView = (typeof PANE_VIEWS)[number]['value'];

export const isPaneView = (value: unknown): value is PaneView =>
  PANE_VIEWS.some((view) => view.value === value);

/** The view of files is only used if one of the items has a file. */
export const shownPaneView = (view: PaneView, hasFiles: boolean): PaneView =>
  view === 'files' && !hasFiles ? 'schema' : view;

export const DATA_PANE_TITLES = { input: '輸入資料', output: '輸出資料' };

export const PIN_KEEPS_NO_FILES = '釘選資料只存 JSON，檔案不會被釘選。';
