/** The number of unread messages, ready for the program's button in the taskbar or the Dock. */
export interface TaskbarCount {
  readonly count: number;
  /** The words to show; none at 0. */
  readonly label?: string | null;
  /** For Windows: a PNG as a data address, laid over the button. */
  readonly image?: string | null;
}
