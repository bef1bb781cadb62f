/** Work in the background that can be stopped from the send box. */
export interface WorkStop {
  label: string;
  /** True while the request to stop it is running. */
  stopping: boolean;
  /** Why the work cannot be stopped at the moment. */
  unavailable?: string;
  onStop(): void;
}
