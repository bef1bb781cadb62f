/*
 * Drives `ModalShell` in a real browser with keyboard and pointer input, and checks focus, Escape,
 * outside presses, unsaved text, scrolling and stacked dialogs. `Opener` adds a button and the
 * open state where a test is about opening or about where the focus returns. Other tests render
 * the shell directly and change it with `rerender`, so that `onClose` only reaches a spy or a list
 * and the dialog stays. The steps inside a test depend on their order, because each starts with
 * the focus that the step before it left.
 */
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { compose } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime } from '@velmora/test-kit/pass-time';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RadioGroup } from '../form/choices/radio-group';
import { ComboboxSelect } from '../form/combobox/combobox-select';
import { SelectGroup } from '../form/select/select-group';
import { SecretInput } from '../form/text-box/secret-input';
import { Tooltip } from '../tooltip/tooltip';
import { ConfirmDialog } from './confirm-dialog';
import { ModalShell, type ModalShellProps } from './modal-shell';

withMotion();

/**
 * The prefix must match the button texts in `Opener` and `Steps`.
 */
const opener = (name: string) => page.getByRole('button', { name: `開啟${name}` });
const dialog = (name: string) => page.getByRole('dialog', { name });

// Otherwise the pointer would stay where the last test left it, and could hover over something
// that the next test renders there.
afterEach(() => userEvent.unhover(document.body));

/**
 * The shell is mounted only while it is open, so closing always unmounts it. An `Opener` among the
 * children of another one gives a dialog that is opened from a dialog. The tooltip has no delay,
 * so that it shows up soon if the returning focus wrongly opens it.
 */
function Opener({ name, ...shell }: { name: string } & Omit<ModalShellProps, 'onClose'>) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Tooltip content="開啟說明" options={{ delay: 0 }}>
        <button onClick={() => setIsOpen(true)}>開啟{name}</button>
      </Tooltip>
      {isOpen && <ModalShell {...shell} title={name} onClose={() => setIsOpen(false)} />}
    </>
  );
}

test('each Escape closes one thing: the list, the newer dialog, the older one; the focus returns each time', async () => {
  const options = [
    { value: 'a', label: '甲' },
    { value: 'b', label: '乙' },
  ];
  await render(
    <Opener name="外層">
      <Opener name="內層">
        <SelectGroup value="a" options={options} aria-label="種類" />
      </Opener>
    </Opener>,
  );
  await opener('外層').click();
  await expect.element(dialog('外層')).toHaveFocus();
  await opener('內層').click();
  await expect.element(dialog('內層')).toHaveFocus();
  // The card itself has the focus here. The first Tab goes to the × button, the second to the
  // select, and Enter opens its list.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(page.getByRole('option', { name: '甲' })).toHaveFocus();

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('option', { name: '甲' })).not.toBeInTheDocument();
  // The Escape that closed the list must not have reached the dialog as well.
  await expect.element(dialog('內層')).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('內層')).not.toBeInTheDocument();
  await expect.element(opener('內層')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('外層')).not.toBeInTheDocument();
  await expect.element(opener('外層')).toHaveFocus();
});

// The checkbox, the read-only input and the combobox come first, so that the test fails if the
// focus simply goes to the first control or to any input.
test('the first text box has the focus, with the caret behind its text; Escape during a composition closes nothing', async () => {
  const close = vi.fn();
  await render(
    <ModalShell title="名稱" onClose={close}>
      <input type="checkbox" />
      <input readOnly value="a" />
      <ComboboxSelect value="a" options={[{ value: 'a', label: '甲' }]} aria-label="種類" />
      <input aria-label="名稱" defaultValue="週" />
      <textarea />
    </ModalShell>,
  );
  const name = page.getByRole('textbox', { name: '名稱' });
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('會');
  // The caret decides this value: behind the old text the result is 週會, but at the start it would
  // be 會週.
  await expect.element(name).toHaveValue('週會');
  // An input method uses Escape itself while it composes. The same key must close the dialog after
  // `compose('')`, which shows that only the composition held it back.
  await compose('ㄋㄧ');
  await userEvent.keyboard('{Escape}');
  expect(close).not.toHaveBeenCalled();
  await compose('');
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});

test('Tab stays inside of the card, from the × button to the last control and back', async () => {
  await render(
    <Opener name="設定" footer={<button>儲存</button>}>
      <input aria-label="名稱" />
    </Opener>,
  );
  await opener('設定').click();
  await expect.element(page.getByLabelText('名稱')).toHaveFocus();
  const stops: (string | null | undefined)[] = [];
  const back = '{Shift>}{Tab}{/Shift}';
  for (const key of ['{Tab}', '{Tab}', '{Tab}', back, back, back]) {
    await userEvent.keyboard(key);
    const stop = document.activeElement;
    // The input and the × button are known by their label. The footer button has none, so its text
    // is used.
    stops.push(stop?.getAttribute('aria-label') ?? stop?.textContent);
  }
  // The focus starts in 名稱. Three Tabs reach 儲存, wrap round to 關閉 and return to 名稱. Three steps
  // back then reach 關閉, wrap round to 儲存 and end in 名稱 again.
  expect(stops).toEqual(['儲存', '關閉', '名稱', '關閉', '儲存', '名稱']);
  await userEvent.keyboard('{Escape}');
});

// The combobox is the last control of this card, so one Tab has to close the list and also wrap
// round to the × button.
test('Tab stays in the card even while a list is open below its last text input', async () => {
  const options = [{ value: 'a', label: '甲' }];
  await render(
    <Opener name="指派">
      <ComboboxSelect value={null} options={options} aria-label="負責人" />
    </Opener>,
  );
  await opener('指派').click();
  await page.getByRole('combobox').click();
  await expect.element(page.getByRole('option')).toBeInTheDocument();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: '關閉' })).toHaveFocus();
  await expect.element(page.getByRole('option')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
});

test('nothing can be typed during a save after which the dialog closes, and Tab stays in it; after an error the focus returns to the field', async () => {
  const close = vi.fn();
  // The button in front of the dialog stands for the page below. Tab would land on it if the focus
  // could leave the card.
  const drawn = (saving: boolean) => (
    <>
      <button>後面的頁面</button>
      <ModalShell
        title="名稱"
        saving={saving}
        onClose={close}
        footer={
          <>
            <button onClick={close}>取消</button>
            <button disabled={saving}>儲存</button>
          </>
        }
      >
        <input autoFocus />
      </ModalShell>
    </>
  );
  const { rerender } = await render(drawn(false));
  // With `includeHidden`, the locator still finds the field if the dialog hides it from screen
  // readers during the save.
  const name = page.getByRole('textbox', { includeHidden: true });
  await userEvent.keyboard('海');
  await rerender(drawn(true));
  await expect.element(name).not.toHaveFocus();
  await userEvent.keyboard('風');
  await expect.element(name).toHaveValue('海');
  await rerender(drawn(false));
  await expect.element(name).toHaveFocus();

  // This time the person presses another button during the save. The focus must then not be pulled
  // back into the field when the save ends. The dialog is still there, because `close` is only a
  // spy.
  await rerender(drawn(true));
  await page.getByRole('button', { name: '取消' }).click();
  expect(close).toHaveBeenCalledOnce();
  await rerender(drawn(false));
  await expect.element(name).not.toHaveFocus();

  await page.getByRole('button', { name: '儲存' }).click();
  await rerender(drawn(true));
  // The pressed button had the focus and is now disabled, so the browser drops the focus to the
  // body. It may not do this at once, hence the polling. Tab must still lead into the card from
  // there, and not to the page's button.
  await expect.poll(() => document.activeElement).toBe(document.body);
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: '關閉' })).toHaveFocus();
});

test('closing with the × button returns the focus without opening the tooltip there', async () => {
  await render(<Opener name="說明" />);
  await opener('說明').click();
  await dialog('說明').getByRole('button', { name: '關閉' }).click();
  await expect.element(opener('說明')).toHaveFocus();
  // A tooltip could also open a little after the focus has returned, so a check without this pause
  // might pass too early.
  await passTime(250);
  await nextFrames();
  expect(document.querySelector('[role=tooltip][data-state=visible]')).toBeNull();
});

test('a click outside of the card closes it only if that is allowed, and never if the press started inside', async () => {
  const close = vi.fn();
  const draw = (closesOnBackdrop: boolean) => (
    <ModalShell title="內容" onClose={close} closesOnBackdrop={closesOnBackdrop}>
      選取這些字
    </ModalShell>
  );
  // This point is beside the centred card, and low enough to be below the title bar, where the
  // layer starts. `force` is needed because the layer covers the body that is clicked.
  const beside = { position: { x: 20, y: 60 }, force: true };
  const layer = page.elementLocator(document.body);
  const screen = await render(draw(false));
  await layer.click(beside);
  expect(close).not.toHaveBeenCalled();
  await screen.rerender(draw(true));
  // Closing is allowed by now, so only the start of the press can prevent it. The press begins on
  // the card's text and ends on the layer, and the browser then sends a click to an element that
  // contains both.
  await userEvent.dragAndDrop(page.getByText('選取這些字'), layer, {
    targetPosition: beside.position,
    force: true,
  });
  expect(close).not.toHaveBeenCalled();
  await layer.click(beside);
  expect(close).toHaveBeenCalledOnce();
});

test('text is offered for copying if its dialog disappears while the person types, but not after they have pressed a button or Enter', async () => {
  const lost: string[] = [];
  // The listener is removed when the test ends, so that `lost` gets no words from other tests.
  onTestFinished(pageUnsavedWork.onLostWords((words) => lost.push(words)));
  const draw = (isOpen: boolean) => (
    <main>
      {isOpen && (
        <ModalShell title="備註" onClose={() => {}}>
          <input aria-label="內容" defaultValue="舊的" />
          <input type="checkbox" aria-label="釘選" />
          <button>儲存</button>
        </ModalShell>
      )}
    </main>
  );
  const { rerender } = await render(draw(true));
  // The click lands behind the short text that is already in the box, so the new words are
  // appended to it.
  const type = async (words: string) => {
    await page.getByRole('textbox').click();
    await userEvent.keyboard(words);
  };
  await type('和新的');
  // A checkbox saves nothing, so pressing it must not count as an answer to what was typed.
  await page.getByRole('checkbox').click();
  await rerender(draw(false));
  // The whole value of the field is offered, and not only the part that was typed.
  expect(lost).toEqual(['舊的和新的']);

  await rerender(draw(true));
  await type('存起來的');
  await page.getByRole('button', { name: '儲存' }).click();
  await rerender(draw(false));
  await rerender(draw(true));
  await type('也存起來的');
  // The two Tabs lead from the text box over the checkbox to the button, which the space then
  // presses.
  await userEvent.keyboard('{Tab}{Tab} ');
  await rerender(draw(false));
  await rerender(draw(true));
  await type('還有這些{Enter}');
  await rerender(draw(false));
  // The one entry is from the first part. The mouse press, the press by keyboard and Enter have
  // added nothing.
  expect(lost).toHaveLength(1);
});

test('a token is not offered for copying with the other text of its dialog', async () => {
  const lost: string[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((words) => lost.push(words)));
  function Tokens() {
    const [token, setToken] = useState('');
    return (
      <ModalShell title="憑證" onClose={() => {}}>
        <textarea aria-label="備註" />
        <SecretInput aria-label="權杖" value={token} onChange={setToken} />
      </ModalShell>
    );
  }
  const { rerender } = await render(<Tokens />);
  await page.getByRole('textbox', { name: '備註' }).click();
  await userEvent.keyboard('給客服用');
  await page.getByRole('textbox', { name: '權杖' }).click();
  await userEvent.keyboard('sk-123');
  // This unmounts the dialog while both fields contain text, and only the text area's may be
  // reported.
  await rerender(<main />);
  expect(lost).toEqual(['給客服用']);
});

test('text that was typed for one option also causes a question before the dialog closes, after another option was chosen', async () => {
  const ask = vi.fn(async () => false);
  const TwoSides = () => {
    const [side, setSide] = useState('甲');
    // The text is kept outside of the branch that shows the input, so it outlives the input when
    // the other option is chosen.
    const [words, setWords] = useState('');
    return (
      <ModalShell title="兩邊" onClose={() => {}}>
        <RadioGroup
          aria-label="種類"
          options={['甲', '乙'].map((value) => ({ value, label: value }))}
          value={side}
          onValueChange={setSide}
        />
        {side === '甲' && <input value={words} onChange={(event) => setWords(event.target.value)} />}
      </ModalShell>
    );
  };
  await render(
    <PlatformContext value={{ askToConfirm: { ask } }}>
      <TwoSides />
    </PlatformContext>,
  );
  await page.getByRole('textbox').click();
  await userEvent.keyboard('名稱');
  await page.getByRole('radio', { name: '乙' }).click();
  // The input is no longer in the document at this point, so a look at the current fields would
  // find nothing unsaved.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => ask.mock.calls).toHaveLength(1);
});

test('a tall card scrolls by itself, or the window scrolls it while the page below does not move', async () => {
  const draw = (windowScroll: boolean) => (
    <ModalShell title="長文" onClose={() => {}} windowScroll={windowScroll} footer={<button>好</button>}>
      <div style={{ height: 3000 }}>很長</div>
    </ModalShell>
  );
  const screen = await render(draw(false));
  const height = async () => (await dialog('長文').findElement()).getBoundingClientRect().height;
  // The content is far taller than the window, so the card has its greatest height, for example
  // 680 px in a window of 800 px. The 0 allows a difference of less than half a pixel.
  expect(await height()).toBeCloseTo(innerHeight * 0.85, 0);
  expect(document.documentElement.style.overflow).toBe('');
  // Nothing was clicked before, so the keyboard must be able to scroll the content right after
  // opening.
  await userEvent.keyboard('{PageDown}');
  const body = (await page.getByText('很長').findElement()).parentElement!;
  await expect.poll(() => body.scrollTop).toBeGreaterThan(100);

  await screen.rerender(draw(true));
  expect(await height()).toBeGreaterThan(3000);
  expect(document.documentElement.style.overflow).toBe('hidden');
  // The card's parent is the box that centres it, and the parent of that is the layer that
  // scrolls.
  (await dialog('長文').findElement()).parentElement!.parentElement!.scrollTop = 1000;
  // This is the height of the title bar, for example 32 px with a root font size of 16 px. The
  // card's header must stick directly below it, and the footer to the bottom edge of the window,
  // although the card is over 3000 px tall.
  const bar = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) * 2;
  const heading = (await page.getByRole('heading', { name: '長文' }).findElement()).parentElement!;
  await expect.poll(() => heading.getBoundingClientRect().top).toBeCloseTo(bar, 0);
  expect(
    (await page.getByText('好').findElement()).parentElement!.getBoundingClientRect().bottom,
  ).toBeCloseTo(innerHeight, 0);

  await screen.unmount();
  // Unmounting must also unlock the page, or it could not be scrolled any more.
  expect(document.documentElement.style.overflow).toBe('');
});

// The outer dialog is still open and has the focus inside when the input appears. Neither dialog
// may take the focus away from the input.
test('an input that focuses itself gets the focus even above another dialog', async () => {
  await render(
    <ModalShell title="外層" onClose={() => {}}>
      <Opener name="內層">
        <input autoFocus />
      </Opener>
    </ModalShell>,
  );
  await opener('內層').click();
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('a dialog that grows with the text that is typed in it does not move up', async () => {
  await render(
    <ModalShell title="長文" onClose={() => {}} windowScroll>
      <textarea aria-label="內文" className="field-sizing-content" style={{ paddingTop: '70vh' }} />
    </ModalShell>,
  );
  const card = (await dialog('長文').findElement()) as HTMLElement;
  // Unlike the card's position in the window, `offsetTop` does not depend on how far the window is scrolled.
  const { offsetTop, offsetHeight } = card;
  await userEvent.keyboard('一{Enter}二{Enter}三{Enter}四{Enter}五{Enter}六');
  // Without growth, the next check would prove nothing. In a card that stays centred, 100 px of
  // new lines would move the top up by 50 px.
  expect(card.offsetHeight).toBeGreaterThan(offsetHeight);
  expect(card.offsetTop).toBe(offsetTop);
});

test.each(['over a question', 'inside a question', 'inside a dialog'])(
  'a dialog %s is on top, and gets the pointer, the wheel and Escape',
  async (where) => {
    const heard: string[] = [];
    const upper = (
      <ModalShell title="上層" onClose={() => heard.push('upper')}>
        <button onClick={() => heard.push('press')}>按我</button>
        <div style={{ height: 2000 }} />
      </ModalShell>
    );
    const question = { open: true, title: '下層', onConfirm() {}, onCancel: () => heard.push('lower') };
    if (where === 'over a question') {
      // Two calls of `render` create two separate React trees, so here the upper dialog cannot
      // learn from a parent component that another one is open. In the other two cases it is a
      // child of the lower one.
      await render(<ConfirmDialog {...question} />);
      await render(upper);
    } else if (where === 'inside a question') {
      await render(<ConfirmDialog {...question}>{upper}</ConfirmDialog>);
    } else {
      await render(
        <ModalShell title="下層" onClose={question.onCancel}>
          {upper}
        </ModalShell>,
      );
    }
    await expect.element(dialog('上層')).toHaveFocus();
    const press = page.getByRole('button', { name: '按我' });
    await press.click();
    await userEvent.keyboard('{Escape}');
    // The missing `lower` shows that Escape reached only the top dialog, and `press` that the
    // lower one does not block the pointer. `onClose` only writes to the list, so the upper dialog
    // is still there for the wheel.
    expect(heard).toEqual(['press', 'upper']);
    await userEvent.wheel(press, { delta: { y: 100 } });
    await expect.poll(() => press.element().parentElement!.scrollTop).toBeGreaterThan(0);
  },
);

/**
 * The step to `second` removes the first dialog, together with the button that has the focus, in
 * the same update that mounts the second one.
 */
function Steps() {
  const [step, setStep] = useState<'none' | 'first' | 'second'>('none');
  const close = () => setStep('none');
  return (
    <>
      <button onClick={() => setStep('first')}>開啟步驟</button>
      {step === 'first' && (
        <ModalShell key="first" title="第一步" onClose={close}>
          <button onClick={() => setStep('second')}>下一步</button>
        </ModalShell>
      )}
      {step === 'second' && (
        <ModalShell key="second" title="第二步" onClose={close}>
          <input aria-label="名稱" autoFocus />
        </ModalShell>
      )}
    </>
  );
}

test('a dialog that replaces another one keeps the focus, and returns it to what opened the first', async () => {
  await render(<Steps />);
  await opener('步驟').click();
  await page.getByRole('button', { name: '下一步' }).click();
  // The first dialog might return the focus late, after the input already has it. These frames
  // give such a mistake time to show.
  await nextFrames();
  await expect.element(page.getByRole('textbox', { name: '名稱' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // The button that led to the second dialog is gone, so the focus must go back to what opened the
  // first.
  await expect.element(opener('步驟')).toHaveFocus();
});

test('a dialog that scrolls with the window does not move sideways when another tab needs the scroll bar', async () => {
  const withContent = (height: number) => (
    <ModalShell title="設定" windowScroll onClose={() => {}}>
      <div style={{ height }} />
    </ModalShell>
  );
  const screen = await render(withContent(60));
  // The layer is found by its scrolling class, so this line must change with that class.
  const layer = (await dialog('設定').findElement()).closest('.overflow-y-auto')!;
  const left = async () => (await dialog('設定').findElement()).getBoundingClientRect().left;
  const before = [layer.clientWidth, await left()];
  // The content is only 60 px tall, so nothing needs to scroll yet.
  expect(layer.scrollHeight).toBe(layer.clientHeight);
  // The scroll bar has its place before it is needed.
  expect(layer.clientWidth).toBeLessThan(innerWidth);

  await screen.rerender(withContent(2 * innerHeight));
  expect(layer.scrollHeight).toBeGreaterThan(layer.clientHeight);
  // If the space were not reserved, a scroll bar of 16 px would narrow the layer by 16 px and move
  // the centred card 8 px to the left.
  expect([layer.clientWidth, await left()]).toEqual(before);
});
