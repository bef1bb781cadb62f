/** The presence channel for everybody who has the row open. */
export const rowChannelName = (rowId: string): string => `custom-data.row.${rowId}`;

/** The names of its events. */
export const ROW_CHANNEL_EVENTS = {
  /** A change of the body, in `payload`. */
  updated: '.row.updated',
  /** The row was changed and must be read again. `parts` names the changed parts. */
  touched: '.row.touched',
  /** An agent or a workflow wrote into the body. */
  written: '.body.written',
} as const;
