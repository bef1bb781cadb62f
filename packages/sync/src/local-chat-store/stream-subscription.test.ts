/*
 * Gives `subscribeStreams` a simulated source that refuses two of four streams, and checks which
 * error is thrown and which subscriptions are ended.
 */
import { expect, test } from 'vitest';
import { subscribeStreams, WHILE_OPEN, type StreamSource } from './stream-subscription';

test('if streams are refused, the others are unsubscribed, and the first error in their order is thrown', async () => {
  const unsubscribed: string[] = [];
  const database = {
    async execute() {},
    syncStream: (name: string) => ({
      async subscribe() {
        if (/subtasks|outputs/.test(name)) throw new Error(name);
        return { unsubscribe: () => void unsubscribed.push(name) };
      },
    }),
  } as unknown as StreamSource;

  const names = [
    'task_panel_goals',
    'task_panel_subtasks',
    'task_panel_outputs',
    'task_panel_context_items',
  ] as const;
  // The outputs are refused too, but the outcomes are searched in the order of `names`, so the
  // subtasks come first.
  await expect(subscribeStreams(database, names, {}, WHILE_OPEN)).rejects.toThrow('task_panel_subtasks');
  expect(unsubscribed).toEqual(['task_panel_goals', 'task_panel_context_items']);
});
