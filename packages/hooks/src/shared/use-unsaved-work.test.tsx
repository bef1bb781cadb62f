import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AppLeavingContext } from './app-leaving-context';
import { useUnsavedForm } from './use-unsaved-work';

function Form({ givesWords }: { givesWords: boolean }) {
  const [text, setText] = useState('');
  useUnsavedForm({ hasUnsaved: text !== '', words: givesWords ? () => `備註：${text}` : undefined });
  return <textarea aria-label="內容" value={text} onChange={({ target }) => setText(target.value)} />;
}

test.for([
  ['the box', false, '不要了再寫'],
  ['the form', true, '備註：不要了再寫'],
] as const)(
  'text that is typed after the person has agreed to leave is offered for copying when the form is gone (text from %s)',
  async ([, givesWords, offered]) => {
    const lost: string[] = [];
    onTestFinished(pageUnsavedWork.onLostWords((words) => void lost.push(words)));
    const draw = (isOpen: boolean, isLeaving = false) => (
      <AppLeavingContext value={isLeaving}>{isOpen && <Form givesWords={givesWords} />}</AppLeavingContext>
    );
    const { rerender } = await render(draw(true));
    async function typeAndLeave() {
      await page.getByRole('textbox').click();
      await userEvent.keyboard('不要了');
      expect(await pageUnsavedWork.mayLeave({ to: '/board' }, { ask: async () => true })).toBe(true);
      await rerender(draw(true, true));
    }

    await typeAndLeave();
    await rerender(draw(false));
    expect(lost).toEqual([]);

    await rerender(draw(true));
    await typeAndLeave();
    await userEvent.keyboard('再寫');
    // This click only moves the caret, so the person still counts as typing.
    await page.getByRole('textbox').click();
    await rerender(draw(false));
    expect(lost).toEqual([offered]);
  },
);
