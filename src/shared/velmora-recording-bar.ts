import type { RecordingBarShown } from './recording-bar-shown';

/** The object `velmoraRecordingBar` of the Recording Bar's page. */
export interface VelmoraRecordingBar {
  /** Returns the function that unsubscribes the listener. */
  onShow(listener: (shown: RecordingBarShown) => void): () => void;
  /** Must be called when the person stops the recording. */
  stop(): void;
}
