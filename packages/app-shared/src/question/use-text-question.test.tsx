/*
 * Runs `useTextQuestion` in a browser and records each answer beside its title, so that both the
 * values and their order can be checked.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useTextQuestion, type TextQuestion } from './use-text-question';

test('a newer question replaces the open one, and blank text answers null', async () => {
  const answers: unknown[] = [];
  let ask!: (question: TextQuestion) => Promise<string | null>;
  // Rendering hands `ask` out to the test, and `box` must be returned or no dialog would appear.
  function Screen() {
    const question = useTextQuestion();
    ask = question.ask;
    return question.box;
  }
  const screen = await render(<Screen />);
  const put = (title: string, value?: string) =>
    void ask({ title, value, testId: 'branch' }).then((answer) => answers.push([title, answer]));

  put('分支名稱', 'main');
  await expect.element(screen.getByRole('dialog')).toHaveAccessibleName('分支名稱');
  put('資料夾名稱', '草稿');
  await expect.element(screen.getByRole('dialog')).toHaveAccessibleName('資料夾名稱');
  // The first promise is settled by the second `ask`, without any input from the person.
  expect(answers).toEqual([['分支名稱', null]]);
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  // The answer expected below is 九月, without 草稿 and without the spaces: typing replaces the
  // initial text, and the ends are trimmed.
  await userEvent.keyboard(' 九月 {Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();

  put('檔案名稱');
  await screen.getByRole('textbox').fill('   ');
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => answers.slice(1))
    .toEqual([
      ['資料夾名稱', '九月'],
      ['檔案名稱', null],
    ]);
});
