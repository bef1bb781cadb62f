/*
 * Reads the scheduled work of a conversation from a test site and watches `console.error`. A read
 * gives null after either kind of 401, so only the log shows whether the refusal was expected.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readAiConversationScheduledWork } from '../ai-agent/scheduled-work/conversation-scheduled-work';
import { scheduledWorkEndpoints } from '../ai-agent/scheduled-work/scheduled-work-endpoints';

const { ofConversation } = scheduledWorkEndpoints;

async function openReader() {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const { http, ...opened } = await openSite();
  // `logged` is the spy's own list of calls, so it also shows those made after this function has
  // returned.
  return { ...opened, logged: logged.mock.calls, read: () => readAiConversationScheduledWork(http, 'c1') };
}

test.each([true, false])(
  'reads that are refused because the sign-in has ended are not logged as errors (signed out by the person: %s)',
  async (byThePerson) => {
    const { site, tokens, logged, read } = await openReader();
    // Holds back the answer until the sign-in is gone, so the first read was sent with a valid one
    // and the second without.
    const held = site.hold(ofConversation);
    const underWay = read();
    await held.arrived();
    if (byThePerson) tokens.beginSignOut();
    await tokens.revoke();
    await tokens.clear();
    held.release();
    expect(await underWay).toBeNull();
    expect(await read()).toBeNull();
    expect(site.askedFor(ofConversation)).toHaveLength(2);
    expect(logged).toEqual([]);
  },
);

test('a refusal of a valid sign-in is logged', async () => {
  const { site, logged, read } = await openReader();
  // The sign-in still stands here, so the same status is an error of the program.
  const answer = { status: 401, body: { message: 'Unauthenticated.' } };
  site.disturb({ path: ofConversation.path, answer });
  expect(await read()).toBeNull();
  expect(logged.map(String)).toEqual([expect.stringContaining('Unauthenticated.')]);
});
