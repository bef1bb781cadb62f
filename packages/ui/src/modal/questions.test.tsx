/*
 * Opens the question dialogs, the question in a row and the notes in a browser page, and checks
 * their focus, keys, presses and accessible texts. `ask` renders a confirm dialog with mock
 * callbacks, and its `redraw` changes the props of that same dialog. An answer only calls a
 * callback: the question stays until the caller's props or state remove it, so the tests do that
 * themselves. The locators search the whole page at each use, so two questions open at once would
 * be ambiguous.
 */
import { closerOfDialogs } from '@velmora/core/web/leave/dialogs-of-page';
import { ignoreMisaimedPresses } from '@velmora/core/web/press/ignore-misaimed-presses';
import { compose } from '@velmora/test-kit/input-method';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Alert } from './alert';
import { ConfirmDialog, type ConfirmDialogProps } from './confirm-dialog';
import { InlineConfirm } from './inline-confirm';
import { ModalShell } from './modal-shell';
import { TextQuestionDialog } from './text-question-dialog';

withMotion();

const button = (name: string) => page.getByRole('button', { name });
const question = () => page.getByRole('alertdialog');

async function ask(props: Partial<ConfirmDialogProps> = {}) {
  const onConfirm = vi.fn();
  const onCancel = vi.fn();
  // Later props win, and each `redraw` starts from the props of `ask` again: after `redraw({
  // mustAnswer: true })`, a `redraw({ busy: false })` no longer has `mustAnswer`.
  const draw = (more: Partial<ConfirmDialogProps> = {}) => (
    <ConfirmDialog open title="刪除頻道？" onConfirm={onConfirm} onCancel={onCancel} {...props} {...more} />
  );
  const screen = await render(draw());
  return { onConfirm, onCancel, redraw: (more: Partial<ConfirmDialogProps>) => screen.rerender(draw(more)) };
}

test('the answer that changes nothing has the focus at first, or the other one if that is requested', async () => {
  const asked = await ask();
  await expect.element(button('取消')).toHaveFocus();
  await expect.element(question()).toHaveAccessibleName('刪除頻道？');
  await expect.element(question()).not.toHaveAttribute('aria-describedby');
  // The page has its own banner, and the header of the dialog must not be a second one.
  expect(page.getByRole('banner').query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  expect(asked.onCancel).toHaveBeenCalledOnce();
  expect(asked.onConfirm).not.toHaveBeenCalled();
  // Otherwise the next question would be beside this one, and `question()` would match two
  // elements.
  await asked.redraw({ open: false });

  const other = await ask({ startsOnConfirm: true, message: '會刪除\u202E裡面的訊息。' });
  await expect.element(button('確定')).toHaveFocus();
  // The invisible direction mark is written out as its code, because it could otherwise reorder
  // the text that the person agrees to.
  await expect.element(question()).toHaveAccessibleDescription('會刪除[U+202E]裡面的訊息。');
  await userEvent.keyboard('{Enter}');
  expect(other.onConfirm).toHaveBeenCalledOnce();
  await expect.element(question()).toBeInTheDocument();
});

test('a double click answers only one of two questions that are asked one after the other', async () => {
  function Questions() {
    const [left, setLeft] = useState(['刪除甲？', '刪除乙？']);
    const next = () => setLeft(left.slice(1));
    return left[0] && <ConfirmDialog open title={left[0]} onConfirm={next} onCancel={next} />;
  }
  // The function that this returns runs when the test has finished, whether or not it passed.
  onTestFinished(ignoreMisaimedPresses(window));
  for (const answer of ['確定', '取消']) {
    const { unmount } = await render(<Questions />);
    await button(answer).dblClick();
    // Both answers remove the first question, and the next one has the same button. If the second
    // press counted too, the list would be empty and no question would be left.
    await expect.element(question()).toHaveAccessibleName('刪除乙？');
    await unmount();
  }
});

test('the buttons are visible for a name of any length', async () => {
  // These are 10,000 characters, in the title and again in the message, so each of them could push
  // the buttons out of the window.
  const name = '很長的名稱'.repeat(2000);
  await ask({ title: `刪除「${name}」？`, message: `「${name}」會一起刪除。` });
  await expect.element(button('確定')).toBeInViewport({ ratio: 0.99 });
});

test('during a request nothing can be pressed; after an error the question is open and the focus unchanged', async () => {
  const asked = await ask({ startsOnConfirm: true });
  await expect.element(button('確定')).toHaveFocus();
  await asked.redraw({ busy: true });
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(button('取消')).toBeDisabled();
  expect(asked.onCancel).not.toHaveBeenCalled();
  expect(asked.onConfirm).not.toHaveBeenCalled();

  await asked.redraw({ busy: false, error: '刪不掉，請再試一次。' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('刪不掉，請再試一次。');
  // The test has not moved the focus since the request began, so the person can try again with
  // Enter at once.
  await expect.element(button('確定')).toHaveFocus();
  await asked.redraw({ error: '' });
  expect(page.getByRole('alert').query()).toBeNull();
});

test('a question closes with its page, but not during a request or if it must be answered', async () => {
  const asked = await ask({ busy: true });
  // The first call returns the function that closes, and the second one runs it. It is fetched
  // again after each redraw.
  closerOfDialogs()();
  await asked.redraw({ busy: false, mustAnswer: true });
  closerOfDialogs()();
  // This covers both attempts above, the one during the request and the one with `mustAnswer`.
  expect(asked.onCancel).not.toHaveBeenCalled();
  await asked.redraw({ busy: false });
  closerOfDialogs()();
  expect(asked.onCancel).toHaveBeenCalledOnce();
});

// With `mustAnswer`, Escape closes nothing at all: the dialog below must not get the key in place
// of the question.
test.each([
  { mustAnswer: false, afterOne: ['question'] },
  { mustAnswer: true, afterOne: [] },
])('above a dialog, Escape reaches only the question (must answer: $mustAnswer)', async (given) => {
  const shut: string[] = [];
  function Both() {
    const [isAsking, setIsAsking] = useState(false);
    const cancel = () => {
      shut.push('question');
      setIsAsking(false);
    };
    return (
      <ModalShell title="頻道" onClose={() => shut.push('dialog')}>
        <button onClick={() => setIsAsking(true)}>刪除</button>
        <ConfirmDialog
          open={isAsking}
          title="確定？"
          mustAnswer={given.mustAnswer}
          onConfirm={() => {}}
          onCancel={cancel}
        />
      </ModalShell>
    );
  }
  await render(<Both />);
  await button('刪除').click();
  await expect.element(button('取消')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(shut).toEqual(given.afterOne);
  // Escape has left this question open, so its button closes it. From here on, both cases are the
  // same.
  if (given.mustAnswer) await button('取消').click();
  // The focus must be back on the button that opened the question before the next Escape, which is
  // then for the dialog.
  await expect.element(button('刪除')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(shut).toEqual(['question', 'dialog']);
});

test('a text question returns the trimmed text, and null for blank text', async () => {
  const answer = vi.fn();
  await render(<TextQuestionDialog title="新名稱" initialValue="main" testId="name" onAnswer={answer} />);
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // The initial text is selected when the box gets the focus, so typing replaces `main`.
  await userEvent.keyboard('  a b \u00a0');
  await expect.element(page.getByRole('textbox')).toHaveValue('  a b \u00a0');

  // While a text is being composed, Enter belongs to the input method and must not answer.
  // Composing an empty text afterwards leaves the box as it was.
  await compose('ㄋㄧ');
  await userEvent.keyboard('{Enter}');
  expect(answer).not.toHaveBeenCalled();
  await compose('');
  await userEvent.keyboard('{Enter}');
  expect(answer).toHaveBeenLastCalledWith('a b');

  // Three spaces are trimmed to an empty text, which is answered as null.
  await page.getByRole('textbox').fill('   ');
  await button('確定').click();
  expect(answer).toHaveBeenLastCalledWith(null);
  expect(answer).toHaveBeenCalledTimes(2);
});

test('a blocked text question shows the reason, and can only be cancelled', async () => {
  const answer = vi.fn();
  await render(
    <TextQuestionDialog
      title="新名稱"
      initialValue="main"
      testId="name"
      confirmBlockedBy="目前離線"
      onAnswer={answer}
    />,
  );
  await expect.element(button('確定')).toHaveAccessibleDescription('目前離線');
  // The focus is in the text box, so this Enter does not depend on the disabled button: `confirm`
  // has to check the reason itself.
  await userEvent.keyboard('{Enter}');
  expect(answer).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(answer).toHaveBeenCalledExactlyOnceWith(null);
});

test('a question in a row and a note have default texts and roles, which can be replaced', async () => {
  const answers: string[] = [];
  const screen = await render(
    <>
      <InlineConfirm onConfirm={() => answers.push('yes')} onCancel={() => answers.push('no')} />
      <Alert title="">改了代號</Alert>
      <Alert role="alert" data-test="refused" tone="error" title="存不起來">
        再試一次
      </Alert>
    </>,
  );
  // The empty title adds nothing between 取消 and 改了代號, and below it has no element either.
  expect(screen.container.textContent).toBe('確定刪除？刪除取消改了代號存不起來再試一次');
  await button('刪除').click();
  await button('取消').click();
  expect(answers).toEqual(['yes', 'no']);
  expect(document.querySelectorAll('[data-test=alert-title]')).toHaveLength(1);
  await expect.element(page.getByRole('note')).toHaveAttribute('data-test', 'alert');
  await expect.element(page.getByRole('alert')).toHaveAttribute('data-test', 'refused');
});
