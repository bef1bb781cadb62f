/*
 * Checks that the month's usage equals the sum of the charges that an agent round and a spoken
 * text leave behind, and that the AI list shows the round.
 */
import { readList } from '@velmora/core/list-table/list-requests';
import { readPointUsage, AI_SPEND_LIST_ADDRESS } from '@velmora/core/settings/usage/usage-requests';
import * as speech from '@velmora/core/speech/speech-requests';
import { expect, test } from 'vitest';
import { openAgent } from '../ai-agent/testing/open-agent';

test('用量 adds up what the agent and the voice have charged, since the period began', async () => {
  const { site, http, begin } = await openAgent();
  await (await begin('/demo')).events();
  const [source] = (await speech.readVoiceCatalogue(http)).sources;
  await speech.speakText(http, '你好', { source: source!.value, voice: source!.voices[0]!.value });
  const [first, ...others] = site.tables.pointCharges.all();
  expect(others).toHaveLength(2);

  const used = async () => (await readPointUsage(http)).month.used;
  expect(await used()).toBe([first!, ...others].reduce((sum, { charge }) => sum + charge!, 0));
  // Dated 2020, the first charge falls before this month began, so it must drop out of the sum.
  site.tables.pointCharges.patch(first!.id, { openedAt: '2020-01-01T00:00:00.000Z' });
  expect(await used()).toBe(others.reduce((sum, { charge }) => sum + charge!, 0));

  const query = { filters: {}, search: '', sort: null, page: 1 };
  // Of the three charges one has the AI usage, so the list holds one row; toMatchObject compares
  // the length of the array as well.
  expect(await readList(http, AI_SPEND_LIST_ADDRESS, query)).toMatchObject({
    data: [{ kind: '對話回覆', model: '練習・快速' }],
    summary: { rounds: 1, prompt_gap: 0, completion_gap: 0, point_open: 0 },
  });
});
