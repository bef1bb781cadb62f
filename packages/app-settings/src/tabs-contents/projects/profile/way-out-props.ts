export interface WayOutProps {
  projectId: string;
  /** The name as it was last saved. */
  projectName: string;
  /** Without its button, an open question and its request still go on. */
  offered: boolean;
  onGone(): void;
}
