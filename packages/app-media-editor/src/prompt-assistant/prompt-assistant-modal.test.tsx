/*
 * Plays one long conversation with the prompt assistant in a real browser page, from the choice
 * between changing and replacing a prompt to a closed dialog whose unsent text comes back. The
 * steps share one dialog and build on each other: the draft left by one step is what the next one
 * expects to find. Chat requests are held, so that the state during the wait can be checked, and
 * some requests are made to fail once.
 */
import { promptAssistantEndpoints } from '@velmora/core/media-editor/image-workspace/prompt-assistant-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PromptAssistantModal } from './prompt-assistant-modal';

const dialog = page.getByRole('dialog', { name: '提示詞小助手' });
const box = dialog.getByRole('textbox');
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

test('the result of a chat becomes the prompt of the card that opened it', async () => {
  const { stores, site } = await openMediaEditorPart(<PromptAssistantModal />);
  const { imageCards, assistant } = stores;
  const cardId = imageCards.getState().workspaces[0]!.id;
  // Reads the store anew on each call, so that it sees a prompt written after the card was first
  // looked up.
  const prompt = () => imageCards.getState().workspaces[0]!.localPrompt;

  assistant.getState().open(cardId, ' 一隻貓 ');
  await expect.element(button('修改現在的提示詞')).toBeVisible();
  await expectAccessible();
  await button('修改現在的提示詞').click();
  await expect.element(box).toHaveFocus();
  await expect.element(button('生成提示詞')).toBeDisabled();

  const held = await site.hold(promptAssistantEndpoints.chat);
  // Enter on blank text comes first, then Shift+Enter breaks the line within the message. The last
  // Enter sends it. The message is later looked up as one line, because the text search treats the
  // line break as a space.
  await userEvent.keyboard('  {Enter}加上{Shift>}{Enter}{/Shift}夕陽{Enter}');
  await held.arrived();
  await expect.element(dialog.getByTestId('typing-dots')).toBeVisible();
  await userEvent.keyboard('天空');
  await held.release();
  await expect.element(button('生成提示詞')).toBeEnabled();
  // Typed without a click on the box: the value 天空也 shows that neither the focus nor the text
  // typed during the wait was lost when the answer came.
  await userEvent.keyboard('也');
  await expect.element(box).toHaveValue('天空也');
  await expect.element(dialog.getByText('加上 夕陽')).toBeVisible();
  await expectAccessible();

  // A person who reads an earlier message stays there.
  onTestFinished(() => page.viewport(1280, 800));
  // In a low window the conversation is higher than the view, so there is something to scroll.
  await page.viewport(1280, 300);
  const next = await site.hold(promptAssistantEndpoints.chat);
  await userEvent.keyboard('再亮一點{Enter}');
  await next.arrived();
  const scroller = scrollableAncestor(await dialog.findElement())!;
  // Being above the last recorded position, with no message added since, is what makes
  // `NewestInView` leave the scroll position alone.
  scroller.scrollTo(0, 0);
  // The click takes the focus out of the box. The answer must not bring it back.
  await dialog.getByText('想怎麼修改？').click();
  await next.release();
  await expect.element(button('生成提示詞')).toBeEnabled();
  await expect.element(box).not.toHaveFocus();
  expect(scroller.scrollTop).toBe(0);
  await page.viewport(1280, 800);

  // Just one request fails, so the second press of the same button succeeds and closes the dialog.
  await site.disturb({ path: promptAssistantEndpoints.writePrompt.path, answer: { status: 500 }, times: 1 });
  await button('生成提示詞').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('生成提示詞失敗');
  await userEvent.click(box);
  await userEvent.keyboard('還沒送出的話');
  await button('生成提示詞').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(prompt()).not.toBe('');
  // The unsent text still counts as unsaved work although the dialog is closed, because the modal
  // reports it before it returns nothing.
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(true);

  assistant.getState().open(cardId, '');
  await expect.element(box).toHaveValue('還沒送出的話');
  await site.disturb({ path: promptAssistantEndpoints.chat.path, answer: { status: 500 }, times: 1 });
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(true);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  assistant.getState().open(cardId, '');
  // The text must be there exactly once. On closing, the failed message is joined with the draft,
  // so text kept in both places would show up twice.
  await expect.element(box).toHaveValue('還沒送出的話');

  // Closing during the wait is a case of its own: the message is sent but has no answer yet, so it
  // has to return to the draft.
  const unanswered = await site.hold(promptAssistantEndpoints.chat);
  await userEvent.keyboard('{Enter}');
  await unanswered.arrived();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  assistant.getState().open(cardId, '');
  await expect.element(box).toHaveValue('還沒送出的話');
  await unanswered.release();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
});
