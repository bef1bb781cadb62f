export interface WayOutProps {
  projectId: string;
  /** The name as it was last saved. */
  projectName: string;
  /** Whether the button is shown. Without it, a question that is open stays, and its request goes on. */
  offered: boolean;
  onGone(): void;
}
