/*
 * Checks for which kinds of message a screen shows its own alerts, by asking about all three kinds
 * at each path.
 */
import { expect, test } from 'vitest';
import { pageAlertsItself } from './page-alerts-itself';

test.each([
  ['/conversation/internal', ['chat', 'ai', 'coding']],
  ['/ai-agent/conversation/1', ['ai']],
  ['/ai-agent/scheduled-work', []],
  ['/coding/conversation/1', ['coding']],
  ['/settings', []],
])('the screen at %s shows its own alerts for %j', (path, kinds) => {
  // A kind without an alert leaves `false` here, which the filter removes.
  const alerted = [
    pageAlertsItself(path, 'chat_messages') && 'chat',
    pageAlertsItself(path, 'ai_messages') && 'ai',
    pageAlertsItself(path, 'ai_messages', true) && 'coding',
  ];
  expect(alerted.filter(Boolean)).toEqual(kinds);
});
