/** Work that goes on in the background and can be stopped from the send box. */
export interface WorkStop {
  label: string;
  /** True while a stop is on its way. */
  stopping: boolean;
  /** Says why the work cannot be stopped right now. */
  unavailable?: string;
  onStop(): void;
}
