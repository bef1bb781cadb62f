/*
 * Checks which managers are saved and which are selected afterwards. A toggle sends two requests:
 * the first reads the conversation, and the second saves a list merged from that response and the
 * change that was made here.
 */
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandSite } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test, vi } from 'vitest';
import { createCustomerManagersStore } from './customer-managers-store';

const customer = (...external_managers: string[]) =>
  aiConversation('C', { type: 'external', metadata: { external_managers } });

test('managers that the site leaves out of its response stay', async () => {
  const { http, next } = createHandSite();
  const store = createCustomerManagersStore({ http, applyUpdatedConversation() {} });
  store.getState().follow(customer('wu'));
  void store.getState().toggle('lin');
  (await next()).answer({ data: { id: 'C', type: 'external' } });
  // The response named no managers at all, so the list selected here, with the toggled one added,
  // is saved.
  expect((await next()).json).toEqual({ user_ids: ['wu', 'lin'] });
});

test('after a failed save, the managers of the conversation at that time are selected', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { http, next } = createHandSite();
  const store = createCustomerManagersStore({ http, applyUpdatedConversation() {} });
  store.getState().follow(customer('wu'));
  const saving = store.getState().toggle('lin');
  store.getState().follow(customer('wu', 'chen'));
  (await next()).answer({ data: customer('wu', 'chen') });
  const save = await next();
  // The change made here only adds `lin` to `wu`. The site already had `chen` as well, who must
  // not be lost by the save.
  expect(save.json).toEqual({ user_ids: ['wu', 'lin', 'chen'] });
  save.answer({}, 500);
  await saving;
  expect(store.getState()).toMatchObject({ saving: false, selectedIds: ['wu', 'chen'] });
  vi.restoreAllMocks();
});
