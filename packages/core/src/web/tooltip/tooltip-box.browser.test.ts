/*
 * Drives `attachTooltipBox` in a browser with pointer and keyboard input, and checks the tooltips
 * it draws and the `aria-describedby` texts it gives to disabled controls. Tests insert markup
 * with `put`, which also attaches the box, then change the DOM and read the page through the small
 * helpers. The first descriptions exist as soon as `put` returns. Later updates come from mutation
 * observers and tooltips load and fade, so those checks poll.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { attachTooltipBox } from './tooltip-box';

const attached: { destroy(): void }[] = [];

// The click parks the pointer about 300 pixels down. `put` inserts at the top of the body, so new
// markup does not start out under the pointer.
beforeEach(async () => {
  document.body.innerHTML = '<p data-rest style="margin-top: 300px">rest</p>';
  await userEvent.click(document.querySelector('[data-rest]')!);
});

afterEach(() => {
  // `splice(0)` empties the list while handing over its entries, so no box is destroyed again
  // after the next test.
  for (const box of attached.splice(0)) box.destroy();
  document.body.innerHTML = '';
});

function put(markup: string): HTMLElement {
  document.body.insertAdjacentHTML('afterbegin', markup);
  const box = document.body.firstElementChild as HTMLElement;
  attached.push(attachTooltipBox(box));
  return box;
}

/**
 * A tooltip that is still fading out counts too, so a list with one text also proves that the
 * previous tooltip is gone.
 */
const shown = () => [...document.querySelectorAll('[role=tooltip]')].map((tip) => tip.textContent);
/**
 * Takes the whole attribute as one id. With two ids, such as "own tooltip-box-reason-1", it finds
 * nothing, so those cases compare the attribute itself.
 */
const reasonOf = (control: Element) =>
  document.getElementById(control.getAttribute('aria-describedby') ?? '')?.textContent;
const holders = () => document.querySelectorAll('[id^="tooltip-box-reason-"]').length;
const find = (box: Element, selector: string) => box.querySelector<HTMLButtonElement>(selector)!;
/**
 * Mutation observers run as microtasks, before this timer. It is for checks that nothing changed,
 * where a poll would pass before the observers had run.
 */
const settled = () => new Promise((done) => setTimeout(done));

describe('the tooltip', () => {
  test('shows the current text of the element under the pointer', async () => {
    const box = put('<div><p data-tip="一">a</p><p data-tip="">b</p><p data-tip="三">c</p></div>');
    const [first, empty, third] = [...box.children] as [HTMLElement, HTMLElement, HTMLElement];
    await userEvent.hover(first);
    await expect.poll(() => shown()).toEqual(['一']);
    await userEvent.hover(empty);
    await expect.poll(() => shown()).toEqual([]);
    await userEvent.hover(third);
    await expect.poll(() => shown()).toEqual(['三']);
    await userEvent.hover(empty);
    // No observer has to report this to the tooltip, because `onShow` reads the attribute at each
    // opening.
    first.dataset.tip = '新';
    await userEvent.hover(first);
    await expect.poll(() => shown()).toEqual(['新']);
  });

  test('only one is shown if an element with a tooltip is inside another one', async () => {
    const box = put('<div><div data-tip="列">row <button data-tip="鈕">b</button></div></div>');
    // The corner lies on the row's text and not on the button, so the nearest `data-tip` is that
    // of the row.
    await userEvent.hover(find(box, 'div'), { position: { x: 2, y: 2 } });
    await expect.poll(() => shown()).toEqual(['列']);
    await userEvent.hover(find(box, 'button'));
    await expect.poll(() => shown()).toEqual(['鈕']);
    await userEvent.hover(find(box, 'div'), { position: { x: 2, y: 2 } });
    await expect.poll(() => shown()).toEqual(['列']);
  });

  test('shows why a button is disabled, and opens when an element inside has the focus', async () => {
    const box = put(
      '<div><p data-tip="一"><button disabled>a</button><button class="b">b</button></p></div>',
    );
    await userEvent.hover(find(box, 'button'), { force: true });
    await expect.poll(() => shown()).toEqual(['一']);
    await userEvent.click(document.querySelector('[data-rest]')!);
    await expect.poll(() => shown()).toEqual([]);
    // A key press makes the keyboard the latest input, so browsers treat the focus that a script
    // sets next as `:focus-visible`.
    await userEvent.keyboard('{Shift}');
    find(box, '.b').focus();
    await expect.poll(() => shown()).toEqual(['一']);
    find(box, '.b').blur();
    await expect.poll(() => shown()).toEqual([]);
  });
});

describe('the descriptions of disabled controls', () => {
  test('controls with the same reason share one hidden element, which exists as long as it is used', async () => {
    // The spaces are trimmed before the text is looked up, so both boxes arrive at the same hidden
    // element.
    const first = put(
      '<div><p data-tip=" 已封存 "><button disabled>刪除</button><button>留</button></p></div>',
    );
    const second = put('<div data-tip="已封存"><button disabled aria-describedby="own">改名</button></div>');
    const [a, b] = [find(first, 'button'), find(second, 'button')];
    expect(reasonOf(a)).toBe('已封存');
    expect(b.getAttribute('aria-describedby')).toBe(`own ${a.getAttribute('aria-describedby')}`);
    expect(find(first, 'button:enabled').hasAttribute('aria-describedby')).toBe(false);
    expect(holders()).toBe(1);

    a.disabled = false;
    await expect.poll(() => a.hasAttribute('aria-describedby')).toBe(false);
    expect(holders()).toBe(1);
    b.remove();
    await expect.poll(() => holders()).toBe(0);
  });

  test('are updated when texts, names, tooltips, rows or fieldsets change', async () => {
    const box = put('<div><p data-tip="已封存"><button disabled>已封存</button></p></div>');
    const button = find(box, 'button');
    expect(button.hasAttribute('aria-describedby')).toBe(false);
    // The button is followed even while its name equals the reason, otherwise this change of a
    // text node would go unnoticed.
    button.firstChild!.nodeValue = '刪除';
    await expect.poll(() => reasonOf(button)).toBe('已封存');
    button.setAttribute('aria-label', '已封存');
    await expect.poll(() => reasonOf(button)).toBeUndefined();
    button.removeAttribute('aria-label');
    find(box, 'p').dataset.tip = '唯讀';
    await expect.poll(() => reasonOf(button)).toBe('唯讀');
    expect(holders()).toBe(1);
    // This overwrites the reason's id as well. The observer sees the change and appends the id
    // after "own".
    button.setAttribute('aria-describedby', 'own');
    await expect.poll(() => button.getAttribute('aria-describedby')).toMatch(/^own tooltip-box-reason-/);

    box.insertAdjacentHTML('beforeend', '<fieldset data-tip="離線"><input></fieldset>');
    const fieldset = find(box, 'fieldset');
    await settled();
    expect(reasonOf(find(fieldset, 'input'))).toBeUndefined();
    // The input gets no attribute of its own, but it now matches `input:disabled`, and the change
    // on the fieldset has the controls inside it checked again.
    fieldset.disabled = true;
    await expect.poll(() => reasonOf(find(fieldset, 'input'))).toBe('離線');
    find(box, 'p').dataset.tip = '  ';
    await expect.poll(() => button.getAttribute('aria-describedby')).toBe('own');
  });

  test('belong to the nearest box, and are removed with it', () => {
    const outer = put(
      '<div data-tip="外"><button disabled>a</button><div><button disabled>b</button></div></div>',
    );
    const inner = find(outer, 'div');
    const [a, b] = [find(outer, 'button'), find(inner, 'button')];
    expect(reasonOf(b)).toBe('外');
    // From here `b` belongs to the inner box. The text "外" lies outside that box, so `b` loses its
    // description at once.
    const innerBox = attachTooltipBox(inner);
    expect([reasonOf(a), reasonOf(b)]).toEqual(['外', undefined]);
    inner.dataset.tip = '內';
    innerBox.destroy();
    // `pop` takes the outer box off the list, so `afterEach` does not destroy it a second time.
    attached.pop()!.destroy();
    expect([a, b].map((each) => each.hasAttribute('aria-describedby'))).toEqual([false, false]);
    expect(holders()).toBe(0);
  });
});
