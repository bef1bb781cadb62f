import type { RecorderSettings } from './recorder-settings';

/** What a recorder page finds as `velmoraRecorder`. */
export interface VelmoraRecorder {
  onStart(listener: (settings: RecorderSettings) => Promise<{ ok: boolean }>): void;
  onStop(listener: () => void): void;
  sendChunk(bytes: Uint8Array | ArrayBuffer): void;
  /** After the last piece. */
  ended(): void;
}
