/*
 * Sends the speech requests of the core package to an opened practice site, then reads
 * `pointCharges` to see what they cost. Two of the tests let the site answer 503 for a while, to
 * check that a recording is charged once, or not at all if it was cancelled.
 */
import * as speech from '@velmora/core/speech/speech-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { PRACTICE_TRANSCRIPT } from './feature';

test('the site saves a voice that it offers, reads texts aloud, writes down speech', async () => {
  const { site, http } = await openSite({ data: { ai_conversations: [{ id: 'c', creator_id: 'lin' }] } });
  const [source] = (await speech.readVoiceCatalogue(http)).sources;
  const setting = { source: source!.value, voice: source!.voices[0]!.value, speed: 'slow' };
  expect(await speech.readVoiceSetting(http)).toBeNull();
  // Only the voice is wrong here, so the 422 comes from `requireVoice` and not from the check of
  // the speed.
  await expect(speech.saveVoiceSetting(http, { ...setting, voice: 'gone' })).rejects.toMatchObject({
    status: 422,
  });
  await speech.saveVoiceSetting(http, setting);
  expect(await speech.readVoiceSetting(http)).toEqual(setting);

  // These are 1000 characters but 2000 UTF-16 units, so this passes only if the site counts
  // characters.
  const speak = () => speech.speakText(http, '😀'.repeat(1000), setting, 'c');
  expect(await speak()).toMatchObject({ mime: 'audio/wav' });
  await expect(speech.speakText(http, '字'.repeat(1001), setting)).rejects.toMatchObject({ status: 422 });
  expect(await speech.transcribeSpeech(http, new File(['…'], 'recording.webm'), 'c', () => true)).toBe(
    PRACTICE_TRANSCRIPT,
  );
  // The refused text of 1001 characters has left no charge.
  expect(site.tables.pointCharges.all()).toMatchObject([{ kindLabel: '朗讀' }, { kindLabel: '語音輸入' }]);
});

test('what was said in a short gap of the connection is written down afterwards, and paid once', async () => {
  const { site, http } = await openSite();
  site.disturb({ answer: { status: 503 }, times: 2 });
  expect(await speech.transcribeSpeech(http, new File(['…'], 'recording.webm'), null, () => true)).toBe(
    PRACTICE_TRANSCRIPT,
  );
  expect(site.tables.pointCharges.all()).toHaveLength(1);
});

test('a recording that was cancelled during a gap of the connection is neither sent nor paid', async () => {
  const { site, http } = await openSite();
  site.disturb({ answer: { status: 503 }, times: 1 });
  let isWanted = true;
  const written = speech.transcribeSpeech(http, new File(['…'], 'recording.webm'), null, () => isWanted);
  // The callback reads the variable anew at each call, so a check made after this line gets false.
  isWanted = false;
  await written;
  expect(site.tables.pointCharges.all()).toEqual([]);
});
