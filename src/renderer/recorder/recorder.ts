import type { RecorderSettings } from '../../shared/recorder-settings';
import type { VelmoraRecorder } from '../../shared/velmora-recorder';
import { inSameSize } from './same-size';

/** MP4 with H.264, which every player supports. */
export const RECORDING_TYPE = 'video/mp4;codecs=avc1';

export interface Recorder {
  start(settings: RecorderSettings): Promise<{ ok: boolean }>;
  stop(): void;
}

export interface RecorderParts {
  capture(options: DisplayMediaStreamOptions): Promise<MediaStream>;
  MediaRecorder: typeof MediaRecorder | undefined;
  bridge: Pick<VelmoraRecorder, 'sendChunk' | 'ended'>;
}

/** Creates one recording, and sends its file to the main process piece by piece. */
export function createRecorder({ capture, MediaRecorder, bridge }: RecorderParts): Recorder {
  let isUsed = false;
  let stream: MediaStream | undefined;
  let recorder: MediaRecorder | undefined;
  /** Settles when all pieces so far were sent. */
  let sent = Promise.resolve();
  let hasEnded = false;

  const stopTracks = () => stream?.getTracks().forEach((track) => track.stop());

  function send({ data }: BlobEvent): void {
    if (data.size === 0) return;
    sent = sent.then(async () => bridge.sendChunk(new Uint8Array(await data.arrayBuffer())));
    // The file cannot continue after a missing piece, so the recording stops.
    sent.catch(stop);
  }

  function stop(): void {
    // This triggers the event with the last piece, and then the "stop" event.
    if (recorder && recorder.state !== 'inactive') recorder.stop();
    else if (!recorder) void end();
  }

  async function end(): Promise<void> {
    if (hasEnded) return;
    hasEnded = true;
    await sent.catch((error: unknown) => console.warn('[Recorder] a piece was not sent', error));
    stopTracks();
    bridge.ended();
  }

  return {
    async start({ mostWidth, mostHeight, frames, bits, chunkMs }) {
      if (isUsed || !MediaRecorder?.isTypeSupported(RECORDING_TYPE)) return { ok: false };
      isUsed = true;
      try {
        stream = await capture({
          audio: false,
          video: { width: { max: mostWidth }, height: { max: mostHeight }, frameRate: { max: frames } },
        });
        // An MP4 can only be split at a key frame, so each piece needs one.
        const options = {
          mimeType: RECORDING_TYPE,
          videoBitsPerSecond: bits,
          videoKeyFrameIntervalDuration: chunkMs,
        };
        const made = new MediaRecorder(new MediaStream(stream.getVideoTracks().map(inSameSize)), options);
        made.addEventListener('dataavailable', send);
        made.addEventListener('stop', () => void end());
        made.addEventListener('error', stop);
        // A track ends when the recorded window closes.
        for (const track of stream.getVideoTracks()) track.addEventListener('ended', stop);
        made.start(chunkMs);
        recorder = made;
        return { ok: true };
      } catch (error) {
        console.warn('[Recorder] the recording did not start', error);
        stopTracks();
        return { ok: false };
      }
    },
    stop,
  };
}
