/** The props of every tab of a project. */
export interface ProjectTabProps {
  projectId: string;
  /** Must be called if the person no longer has access to the project. It opens the list of projects. */
  onGone(): void;
}
