import { HttpError } from '@velmora/core/http/http-client';
import { NoResponseError, OfflineError } from '@velmora/core/http/request-failures';
import { VoiceRecordingRefused } from '@velmora/core/web/platform/browser-voice-recording';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { createSpeechInputStore } from './speech-input-store';

function openStore({ start = async () => {}, transcribe = async () => ' 你好 ' } = {}) {
  const clock = createHandTimers();
  const recording = {
    start,
    stop: async () => new File([], 'recording.webm'),
    cancel: vi.fn(),
    release: vi.fn(),
  };
  const store = createSpeechInputStore({ recording, transcribe, microphoneRefused: '沒有麥克風', clock });
  const heard: string[] = [];
  const begin = () => store.getState().begin((words) => heard.push(words));
  return { clock, recording, state: store.getState, heard, begin };
}

test.each([
  ['is too short', 999, async () => '你好', [], '錄音太短，沒有送出。'],
  ['is converted', 1000, async () => ' 你好 ', ['你好'], null],
  ['has no speech', 1000, async () => '  ', [], '沒有聽到聲音。'],
  [
    'cannot be sent',
    1000,
    () => Promise.reject(new TypeError('Failed to fetch')),
    [],
    '無法把錄音轉成文字。',
  ],
])('a recording that %s', async (_, ms, transcribe, words, failure) => {
  const { clock, recording, state, heard, begin } = openStore({ transcribe });
  await begin();
  await clock.pass(ms);
  await state().finish();
  expect(heard).toEqual(words);
  expect(state()).toMatchObject({ phase: 'idle', failure });
  expect(recording.release).toHaveBeenCalledTimes(ms < 1000 ? 0 : 1);
});

test('a recording without a response is sent once more by the next press, and then given up', async () => {
  const transcribe = vi.fn().mockRejectedValue(new NoResponseError());
  const { clock, recording, state, begin } = openStore({ transcribe });
  await begin();
  await clock.pass(5000);
  await state().finish();
  expect([state().failure, recording.release.mock.calls.length]).toEqual([
    expect.stringContaining('錄音還留著'),
    0,
  ]);
  await begin();
  const [first, second] = transcribe.mock.calls;
  expect(second![0]).toBe(first![0]);
  expect(state().failure).not.toContain('錄音還留著');
  expect(recording.release).toHaveBeenCalledOnce();

  await begin();
  expect(state().phase).toBe('recording');
});

test('a recording that could not be sent, because the connection was lost each time, is still kept', async () => {
  const transcribe = vi.fn(async () => '你好').mockRejectedValueOnce(new OfflineError());
  // A gateway answers while the site restarts.
  transcribe.mockRejectedValueOnce(new HttpError(503, 'Service Unavailable'));
  // Only this one may have reached the site.
  transcribe.mockRejectedValueOnce(new NoResponseError());
  const { clock, state, heard, begin } = openStore({ transcribe });
  await begin();
  await clock.pass(5000);
  await state().finish();
  await begin();
  await begin();
  expect(state().failure).toContain('錄音還留著');
  await begin();
  expect(heard).toEqual(['你好']);
});

test('a recording is stopped and sent after two minutes', async () => {
  const { clock, state, heard, begin } = openStore();
  await begin();
  await clock.pass(119_999);
  expect(state().phase).toBe('recording');
  await clock.pass(1);
  expect(heard).toEqual(['你好']);
});

test('text that arrives after a cancel is ignored', async () => {
  let answer = (_words: string) => {};
  const { clock, state, heard, begin } = openStore({
    transcribe: () => new Promise((resolve) => (answer = resolve)),
  });
  await begin();
  await clock.pass(120_000);
  expect(state().phase).toBe('converting');
  state().cancel();
  answer('太遲了');
  await clock.pass(0);
  expect(heard).toEqual([]);
  expect(state()).toMatchObject({ phase: 'idle', failure: null });
});

test('a microphone that opens after a cancel is closed at once', async () => {
  const { recording, state, begin } = openStore();
  const begun = begin();
  state().cancel();
  await begun;
  expect(recording.cancel).toHaveBeenCalledOnce();
  expect(state().phase).toBe('idle');
});

test('a refused microphone has its own message', async () => {
  const { state, begin } = openStore({ start: () => Promise.reject(new VoiceRecordingRefused()) });
  await begin();
  expect(state()).toMatchObject({ phase: 'idle', failure: '沒有麥克風' });
});
