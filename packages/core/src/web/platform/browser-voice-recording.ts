/*
 * Records the microphone into one audio file. `start` discards an earlier recording, asks for
 * access and lets `record` set up the recorder; `stop` waits for the last data and builds the
 * file, while `cancel` throws the data away. `inProgress` holds at most one recording, and whoever
 * ends it takes it out first. The tracks of the stream are stopped in each of these cases, because
 * the microphone stays in use until then.
 */
import type { VoiceRecording } from '../../platform/platform-interfaces';

const WEBM = 'audio/webm;codecs=opus';
const MP4 = 'audio/mp4';

/** The names of the errors that mean that the microphone cannot be used. */
const REFUSALS = ['NotAllowedError', 'NotFoundError', 'SecurityError'];

/** The person or the system refused access to the microphone, or there is none. */
export class VoiceRecordingRefused extends Error {
  override readonly name = 'VoiceRecordingRefused';

  constructor() {
    super('The microphone can not be used.');
  }
}

/**
 * The handlers are declared with only what is used here, so a substitute does not need real
 * browser events.
 */
export type VoiceRecorder = Pick<MediaRecorder, 'mimeType' | 'state' | 'start' | 'stop'> & {
  ondataavailable: ((event: { data: Blob }) => void) | null;
  onstop: (() => void) | null;
};

export interface VoiceRecordingEnvironment {
  getUserMedia(): Promise<Pick<MediaStream, 'getTracks'>>;
  createRecorder(stream: Pick<MediaStream, 'getTracks'>, mimeType: string): VoiceRecorder;
  isTypeSupported(mimeType: string): boolean;
}

const pageMicrophone: VoiceRecordingEnvironment = {
  getUserMedia: () => navigator.mediaDevices.getUserMedia({ audio: true }),
  createRecorder: (stream, mimeType) =>
    new MediaRecorder(stream as MediaStream, { mimeType }) as VoiceRecorder,
  // Without the `typeof` check, a browser that has no `MediaRecorder` would throw a ReferenceError
  // here.
  isTypeSupported: (mimeType) =>
    typeof MediaRecorder !== 'undefined' && MediaRecorder.isTypeSupported(mimeType),
};

interface Recording {
  recorder: VoiceRecorder;
  chunks: Blob[];
  /** Resolves when the complete recording has been received. */
  whole: Promise<void>;
  releaseMicrophone(): void;
}

export function createBrowserVoiceRecording(environment = pageMicrophone): VoiceRecording {
  let inProgress: Recording | null = null;

  const cancel = () => {
    const recording = inProgress;
    inProgress = null;
    if (!recording) return;
    const { recorder } = recording;
    // The recorder delivers its remaining data and its stop event after `stop`. Without the
    // handlers both are ignored, so the microphone must be released directly below.
    recorder.ondataavailable = null;
    recorder.onstop = null;
    if (recorder.state !== 'inactive') recorder.stop();
    recording.releaseMicrophone();
  };

  return {
    async start() {
      // The earlier recording ends even if access is then refused.
      cancel();
      const stream = await environment.getUserMedia().catch((error: unknown) => {
        throw isRefusal(error) ? new VoiceRecordingRefused() : error;
      });
      // Another recording may have started while the person was asked for permission.
      cancel();
      inProgress = record(stream, environment);
    },

    async stop() {
      const recording = inProgress;
      if (!recording) throw new Error('Nothing is being recorded.');
      // This is cleared before waiting, so that a `cancel` or `start` in the meantime does not
      // remove the handlers of the recording that is being finished; `whole` would then never
      // resolve.
      inProgress = null;
      const { recorder, chunks, whole } = recording;
      // If the microphone was unplugged, the recorder has already stopped.
      if (recorder.state !== 'inactive') recorder.stop();
      // The last data arrives before the stop event, so `chunks` is complete only now. If the
      // recorder had stopped earlier, this continues at once.
      await whole;
      // For example, "audio/webm;codecs=opus" becomes "audio/webm". Any other type gets the name
      // with ".m4a".
      const type = recorder.mimeType.split(';')[0] ?? '';
      return new File(chunks, type === 'audio/webm' ? 'recording.webm' : 'recording.m4a', { type });
    },

    cancel,
  };
}

function record(
  stream: Pick<MediaStream, 'getTracks'>,
  { createRecorder, isTypeSupported }: VoiceRecordingEnvironment,
): Recording {
  const releaseMicrophone = () => stream.getTracks().forEach((track) => track.stop());
  try {
    const recorder = createRecorder(stream, isTypeSupported(WEBM) ? WEBM : MP4);
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
    };
    // The handler is set before `start`, so that no stop event can be missed.
    const whole = new Promise<void>((resolve) => {
      recorder.onstop = () => {
        releaseMicrophone();
        resolve();
      };
    });
    // Without a time slice, the recorder collects the data itself until it stops.
    recorder.start();
    return { recorder, chunks, whole, releaseMicrophone };
  } catch (error) {
    // The microphone is already open at this point. If the recorder can not be created or started,
    // nobody else could release it.
    releaseMicrophone();
    throw error;
  }
}

function isRefusal(error: unknown): boolean {
  return error instanceof Error && REFUSALS.includes(error.name);
}
