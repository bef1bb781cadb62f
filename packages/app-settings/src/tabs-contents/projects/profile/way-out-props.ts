/** The props of the buttons 離開專案 and 刪除專案. */
export interface WayOutProps {
  projectId: string;
  /** The saved name. */
  projectName: string;
  /** Whether the button is shown. If it becomes false, an open question stays, and its request continues. */
  offered: boolean;
  onGone(): void;
}
