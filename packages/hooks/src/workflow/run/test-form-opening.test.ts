/*
 * Opens a test form through fake platform parts that log to one list, so both the effects and
 * their order are checked.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, it } from 'vitest';
import { makeTestFormOpening } from './test-form-opening';

it('opens a test form only when the site is ready for it', async () => {
  const { http, requests } = handHttp();
  const done: string[] = [];
  const openTestForm = makeTestFormOpening({
    http,
    linkOpening: { open: async (href) => done.push(`open ${href}`) > 0 },
    clipboard: { writeText: async (text) => done.push(`copy ${text}`) > 0 },
    // Runs the action immediately, so the copied address follows the message in the list. The
    // refusal toast has no action and logs only its title.
    showToast({ title, action }) {
      done.push(title);
      action?.run();
    },
  });
  const form = { id: 'w.signup', test_url: 'https://velmora.example/form-test/w' };

  const refused = openTestForm(form);
  await requests.calls[0]!.fail(new HttpError(404, '', { message: '這份表單不在了。' }));
  await refused;
  expect(done).toEqual(['這份表單不在了。']);

  done.length = 0;
  const opened = openTestForm(form);
  // The address must stay closed until the site has confirmed that it is listening.
  expect(done).toEqual([]);
  await requests.calls[1]!.answer({ data: { seconds: 120 } });
  await opened;
  expect(done).toEqual([`open ${form.test_url}`, expect.stringContaining('120 秒'), `copy ${form.test_url}`]);
});
