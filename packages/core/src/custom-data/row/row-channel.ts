/** The presence channel of everybody who has the row open. */
export const rowChannelName = (rowId: string): string => `custom-data.row.${rowId}`;

/** Its events, as a window listens for them. */
export const ROW_CHANNEL_EVENTS = {
  /** An update of the body, in `payload`. */
  updated: '.row.updated',
  /** The row itself changed, and has to be read again. `parts` names what changed. */
  touched: '.row.touched',
  /** An agent or a workflow wrote into the body. */
  written: '.body.written',
} as const;
