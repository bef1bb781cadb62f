import type { RecorderSettings } from './recorder-settings';

/** The object `velmoraRecorder` of a recorder page. */
export interface VelmoraRecorder {
  onStart(listener: (settings: RecorderSettings) => Promise<{ ok: boolean }>): void;
  onStop(listener: () => void): void;
  sendChunk(bytes: Uint8Array | ArrayBuffer): void;
  /** Must be called after the last piece. */
  ended(): void;
}
