/** The number of unread messages, in the form that the taskbar or the Dock needs. */
export interface TaskbarCount {
  readonly count: number;
  /** The text to show. Null or undefined if there are no unread messages. */
  readonly label?: string | null;
  /** For Windows: the data URL of a PNG, which is shown over the taskbar button. */
  readonly image?: string | null;
}
