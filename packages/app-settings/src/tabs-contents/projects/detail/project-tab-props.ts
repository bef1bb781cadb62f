/** What every tab of a project's detail is handed. */
export interface ProjectTabProps {
  projectId: string;
  /** Leads to the project list, once the project is no longer the person's. */
  onGone(): void;
}
