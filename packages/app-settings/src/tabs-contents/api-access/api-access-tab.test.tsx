/*
 * Tests the personal tokens of the API access tab through the whole app, against a test site that
 * can hold a request or lose its response. The tests follow a token from the form to the dialog
 * that reveals it, and search the page, the store and the query cache for traces of its text. They
 * also cover what happens when the person leaves, cancels or presses twice at a bad moment.
 */
import type { QueryClient } from '@tanstack/react-query';
import { useQueryClient } from '@tanstack/react-query';
import { makePersonalTokenEndpoint } from '@velmora/core/settings/api-access/api-access-requests';
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { watchSecretTraces } from '@velmora/test-kit/secret-traces';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

async function openTab() {
  // The query client can only be read by a hook inside the app, so `App` stores it while it
  // renders. The tests get a function, which reads the variable when it is called.
  let cache: QueryClient;
  function App() {
    cache = useQueryClient();
    return <SettingsApp />;
  }
  const opened = await openApp({ app: App, at: '/settings/api-access', seed: ['apiAccess'] });
  const { screen, site } = opened;
  // `exact` matters here, because the label 建立 is also the start of 建立個人權杖.
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  const openForm = () => button('建立個人權杖').click();
  const makes = () => site.askedFor(makePersonalTokenEndpoint);
  return { ...opened, cache: () => cache, button, openForm, makes, form: screen.getByRole('dialog') };
}

test('pressing Enter twice creates one token, which is shown once and then stored nowhere', async () => {
  const { screen, site, store, cache, button, openForm, makes, form, asked } = await openTab();
  await expect.element(screen.getByText('每週報表腳本')).toBeVisible();
  const tracesOf = watchSecretTraces(store, cache);
  await openForm();
  await expectAccessible();
  // The request is held before the form is sent, so that the test can act while the save is still
  // running.
  const held = await site.hold(makePersonalTokenEndpoint);
  await form.getByRole('checkbox', { name: '使用你的工作區' }).click();
  // The ticked box makes the draft differ from an untouched one, so Escape asks first instead of
  // closing the form.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  // `pop` also empties the list, so the later check for `[]` sees only questions that came after
  // this one.
  asked.pop()!.answer(false);
  await form.getByRole('radio', { name: '30 天', exact: true }).click();
  await form.getByRole('textbox', { name: '名稱' }).click();
  // The second Enter comes while the first request is still held. The check at the end finds a
  // single request.
  await userEvent.keyboard('盤點機{Enter}{Enter}');
  await held.arrived();
  // The new token is only shown once, so the form waits for it.
  await userEvent.keyboard('{Escape}');
  await form.getByRole('button', { name: '關閉' }).click();
  await expect.element(button('取消')).toBeDisabled();
  // During a save, Escape and the close button neither close the form nor ask anything.
  expect(asked).toEqual([]);
  await held.release();

  const reveal = screen.getByRole('dialog', { name: '個人權杖已建立' });
  await expect.element(reveal).toBeVisible();
  const token = (await reveal.getByRole('code').findElement()).textContent;
  expect(token).toMatch(/^velmora_.{40}/);
  // While the dialog is open, the page is the one place that holds the token. After 完成 there is
  // none.
  expect(await tracesOf(token)).toEqual(['page']);
  await expectAccessible();
  await button('完成').click();
  await expect.element(screen.getByText('盤點機')).toBeVisible();
  expect(await tracesOf(token)).toEqual([]);
  // The test ticks only the workspace box, so `push` comes from the draft that the form starts
  // with.
  expect(await makes()).toMatchObject([
    { body: { name: '盤點機', scopes: ['push', 'workspace'], lifetime: '30-days' } },
  ]);
});

test('a token that is created after its tab was left stays nowhere', async () => {
  const { screen, site, router, store, cache, openForm, form } = await openTab();
  const tracesOf = watchSecretTraces(store, cache);
  await openForm();
  const held = await site.hold(makePersonalTokenEndpoint);
  await form.getByRole('checkbox', { name: '使用你的工作區' }).click();
  await form.getByRole('textbox', { name: '名稱' }).click();
  await userEvent.keyboard('盤點機{Enter}');
  await held.arrived();
  // Unlike Escape, a move to another tab does take the form away during its save.
  await router.navigate('/settings/preferences');
  await expect.element(form).not.toBeInTheDocument();
  await held.release();
  await router.navigate('/settings/api-access');
  // The row proves that the site did create the token, although its text was never revealed.
  await expect.element(screen.getByText('盤點機')).toBeVisible();
  await expect.element(screen.getByText('個人權杖已建立')).not.toBeInTheDocument();
  // The test never learns the full token here, so it searches for the prefix that the first test
  // finds on a token.
  expect(await tracesOf('velmora_')).toEqual([]);
});

test('before a new token is lost that was not copied, the person is asked', async () => {
  const { screen, router, asked, button, openForm, form } = await openTab();
  // These two moves give the history an entry to go back to, which `navigate(-1)` needs below.
  await router.navigate('/settings/preferences');
  await router.navigate('/settings/api-access');
  await openForm();
  await form.getByRole('checkbox', { name: '使用你的工作區' }).click();
  await form.getByRole('textbox', { name: '名稱' }).click();
  await userEvent.keyboard('盤點機{Enter}');
  const reveal = screen.getByRole('dialog', { name: '個人權杖已建立' });
  await expect.element(reveal).toBeVisible();

  // Expects exactly one open question and declines it. Taking it out of the list lets the next
  // call start from an empty one.
  const stay = async () => {
    await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
    asked.pop()!.answer(false);
  };
  // Not awaited, so that the test can go on and answer the question that this move raises.
  void router.navigate(-1);
  await stay();
  await userEvent.keyboard('{Escape}');
  await stay();
  // A successful copy counts as having kept the token, so the same move back now goes through
  // without a question.
  await expectBriefly(button('已複製'), () => button('複製').click());
  void router.navigate(-1);
  await expect.element(reveal).not.toBeInTheDocument();
  expect(asked).toEqual([]);
});

test('an error is shown under its field, and a token whose response was lost is in the list', async () => {
  const { screen, site, button, openForm, form } = await openTab();
  const { method, path } = makePersonalTokenEndpoint;
  // With `times: 1` only the next request loses its response. The site still carries it out.
  const loseResponse = () => site.disturb({ method, path, loseResponse: true, times: 1 });
  const tokens = await site.tables.personalTokens.all();
  await openForm();
  await button('建立').click();
  await expect.element(form).toHaveTextContent('請填名稱。');
  // The draft is untouched, so Escape closes the form at once. Opening it again must start without
  // the old message.
  await userEvent.keyboard('{Escape}');
  await openForm();
  await expect.element(form).not.toHaveTextContent('請填名稱。');

  await loseResponse();
  await form.getByRole('textbox', { name: '名稱' }).fill('週報');
  await button('建立').click();
  await expect.element(form).toHaveTextContent('可能已經完成');
  // Nobody can see the text of that token any more, so the next press creates another one.
  await button('建立').click();
  await expect.element(screen.getByRole('dialog', { name: '個人權杖已建立' })).toBeVisible();
  // Two more than before: the token whose response was lost, and the one from the second press.
  expect(await site.tables.personalTokens.all()).toHaveLength(tokens.length + 2);
  await button('完成').click();

  // If the person cancels after a lost response, they still see the token that was created.
  await loseResponse();
  await openForm();
  // Nothing is clicked first, so this also relies on the name box having the focus when the form
  // opens.
  await userEvent.keyboard('月報{Enter}');
  await expect.element(form).toHaveTextContent('可能已經完成');
  await button('取消').click();
  await expect.element(screen.getByText('月報')).toBeVisible();
});
