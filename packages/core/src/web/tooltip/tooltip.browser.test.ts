/*
 * Runs `attachTooltip` in a real browser, with real pointer and keyboard input for most steps,
 * because opening depends on hover, focus and the last press. `put` inserts an element, attaches a
 * tooltip and records it in `attached`, which `afterEach` empties. The first group reads the open
 * tooltip from the document through `shown`. The second never opens one: it checks the name and
 * description that are written as soon as a tooltip is attached. Later effects are polled, while
 * results of `update` and `destroy` are read at once.
 */
import { passTime } from '@velmora/test-kit/pass-time';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { attachTooltip, type AttachedTooltip, type TooltipValue } from './tooltip';

const attached: AttachedTooltip[] = [];

beforeEach(async () => {
  // Moves the pointer away from where the last test has left it.
  document.body.innerHTML = '<p data-rest style="margin-top: 300px">rest</p>';
  // A click and not just a hover, so that the last act is a pointer press. A test that then calls
  // `focus()` starts in the state where `refuseFocusFromClick` keeps the tooltip closed.
  await userEvent.click(document.querySelector('[data-rest]')!);
});

afterEach(() => {
  // `splice(0)` empties the list as it hands out the entries, so nothing carries over to the next
  // test. A test that has destroyed its own tooltip gets a second `destroy` here, which must
  // change nothing.
  for (const tooltip of attached.splice(0)) tooltip.destroy();
  document.body.innerHTML = '';
});

/**
 * The markup needs a single root element. It goes to the start of the body, so `firstElementChild`
 * is the new element and not the resting paragraph.
 */
function put(markup: string, value?: TooltipValue): { element: HTMLElement; tooltip: AttachedTooltip } {
  document.body.insertAdjacentHTML('afterbegin', markup);
  const element = document.body.firstElementChild as HTMLElement;
  const tooltip = attachTooltip(element, value);
  attached.push(tooltip);
  return { element, tooltip };
}

/**
 * Gives '' when no tooltip is in the document. One that is still closing counts as shown, so tests
 * poll or wait before they expect ''.
 */
const shown = () => document.querySelector('[role=tooltip]')?.textContent ?? '';
/**
 * An id that leads to no element adds an empty part: "a b" with only `a` present gives "text|".
 * Comparing with the bare text therefore also proves that there is exactly one id and that it
 * resolves.
 */
const descriptionOf = (element: Element) =>
  (element.getAttribute('aria-describedby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join('|');

describe('opening and closing', () => {
  test('opens when the pointer rests on the element, and closes when it leaves', async () => {
    const { element } = put('<button>A</button>', '說明');
    // Measured in the page, because the test may receive the events much later.
    let entered = NaN;
    let opened = NaN;
    element.addEventListener('mouseenter', () => (entered = performance.now()));
    const watch = new MutationObserver(() => (opened = performance.now()));
    // The tooltip is added as a direct child of the body, so `childList` without `subtree` is
    // enough to notice it.
    watch.observe(document.body, { childList: true });
    await userEvent.hover(element);
    await expect.poll(() => shown()).toBe('說明');
    watch.disconnect();
    // Slightly under the delay of 150 ms, to allow for timer rounding. If either event was missed,
    // its time is still NaN and the comparison fails.
    expect(opened - entered).toBeGreaterThan(140);
    await userEvent.unhover(element);
    await expect.poll(() => shown()).toBe('');
  });

  test('opens when the keyboard moves the focus there, but not after a click', async () => {
    const { element } = put('<button>A</button>', '說明');
    element.focus();
    // Longer than the opening delay of 150 ms, so a tooltip that was only late would be seen.
    await passTime(250);
    expect(shown()).toBe('');
    element.blur();
    // Shift moves no focus, but it makes a key the last act. The same `focus()` call as above is
    // then allowed to open the tooltip.
    await userEvent.keyboard('{Shift}');
    element.focus();
    await expect.poll(() => shown()).toBe('說明');
  });

  test('opens after the same delay each time that Tab reaches the element', async () => {
    const { element } = put('<button>A</button>', '說明');
    element.insertAdjacentHTML('afterend', '<button>B</button>');
    // Starts behind the element, so that Shift+Tab enters it and Tab leaves it again on both
    // visits.
    (element.nextElementSibling as HTMLElement).focus();
    let focused = NaN;
    const waits: number[] = [];
    element.addEventListener('focus', () => (focused = performance.now()), { capture: true });
    // Removing the tooltip also triggers the observer, but `shown()` is then empty and nothing is
    // recorded. Two visits therefore give exactly two waits.
    const watch = new MutationObserver(() => shown() && waits.push(performance.now() - focused));
    watch.observe(document.body, { childList: true });
    for (let visit = 0; visit < 2; visit++) {
      await userEvent.tab({ shift: true });
      await expect.poll(() => shown()).toBe('說明');
      await userEvent.tab();
      await expect.poll(() => shown()).toBe('');
    }
    watch.disconnect();
    expect(waits.map((ms) => ms > 140)).toEqual([true, true]);
  });

  test('stays within the window, changes its side if there is no room, and closes at a click, a drag or Escape', async () => {
    const { element } = put(
      '<button style="position: fixed; top: 0; left: 0">A</button>',
      '一段比按鈕寬很多的說明',
    );
    await userEvent.hover(element);
    const box = () => document.querySelector('[role=tooltip][data-state=visible]');
    await expect.poll(box).not.toBeNull();
    const { left, top } = box()!.getBoundingClientRect();
    // Centred above the button, this wide text would leave the window at the left and at the top.
    // It is moved to 5 px from the left edge and opens 6 px below the button instead.
    expect([left, top]).toEqual([5, Math.round(element.getBoundingClientRect().bottom + 6)]);

    element.dispatchEvent(new DragEvent('dragstart', { bubbles: true }));
    // Covers the closing as well as the opening delay, so a tooltip that opens again under the
    // resting pointer would fail here too.
    await passTime(350);
    expect(shown()).toBe('');

    // The pointer is still on the button, and only a new entry can open the tooltip again.
    await userEvent.unhover(element);
    await userEvent.hover(element);
    await expect.poll(box).not.toBeNull();
    await userEvent.click(element);
    await passTime(350);
    expect(shown()).toBe('');

    // The only free space above the button is now the title bar, so the tooltip must open below the button.
    document.documentElement.style.setProperty('--spacing-title-bar', '2rem');
    // The property is set on the root element, which the reset of the body in `afterEach` does not
    // reach.
    onTestFinished(() => void document.documentElement.style.removeProperty('--spacing-title-bar'));
    (element as HTMLElement).style.top = '40px';
    await userEvent.unhover(element);
    await userEvent.hover(element);
    await expect.poll(box).not.toBeNull();
    expect(box()!.getBoundingClientRect().top).toBeGreaterThan(element.getBoundingClientRect().bottom);
    await userEvent.keyboard('{Escape}');
    await passTime(350);
    expect(shown()).toBe('');
  });

  test('does not open if the focused element was removed, and the page then keeps no reference to it', async () => {
    const added = vi.spyOn(document, 'addEventListener');
    const removed = vi.spyOn(document, 'removeEventListener');
    // The distinct `mousedown` handlers among the recorded calls. A handler that was passed
    // several times counts once.
    const presses = (calls: unknown[][]) =>
      new Set(calls.filter(([type]) => type === 'mousedown').map(([, handle]) => handle));
    const { element, tooltip } = put('<button>A</button>', '說明');
    element.focus();
    expect(presses(added.mock.calls).size).toBe(1);
    tooltip.destroy();
    element.remove();
    // Each handler that was added must also have been removed. One left on the document could keep
    // the removed element in memory.
    expect(presses(removed.mock.calls)).toEqual(presses(added.mock.calls));
    added.mockRestore();
    removed.mockRestore();
    await passTime(200);
    expect(shown()).toBe('');
  });

  test('closes if the focused element is hidden', async () => {
    const { element } = put('<button>A</button>', '說明');
    await userEvent.keyboard('{Tab}');
    await expect.poll(() => document.querySelector('[role=tooltip][data-state=visible]')).not.toBeNull();
    element.style.display = 'none';
    await expect.poll(shown).toBe('');
  });

  test('opens over a disabled button, from the element around it', async () => {
    const { element } = put('<span style="display: inline-flex"><button disabled>A</button></span>', '唯讀');
    // A disabled button does not react to the pointer like an enabled one, so the tooltip sits on
    // the span. `force` skips the checks that would otherwise precede the hover.
    await userEvent.hover(element.firstElementChild!, { force: true });
    await expect.poll(() => shown()).toBe('唯讀');
  });

  test('shows lines as a list and HTML as text, and does not open for an empty text', async () => {
    const { element, tooltip } = put('<button>A</button>', ['一', '二']);
    await userEvent.hover(element);
    await expect.poll(() => document.querySelectorAll('[role=tooltip] li')).toHaveLength(2);
    tooltip.update('<b>粗</b>');
    expect(shown()).toBe('<b>粗</b>');
    // Zero is a content and not an empty value: `optionsOf` turns it into the text "0", which is
    // truthy.
    tooltip.update(0);
    expect(shown()).toBe('0');
    tooltip.update([]);
    expect(shown()).toBe('');
  });
});

describe('for screen readers', () => {
  test('names a control without a name, and restores everything at the end', () => {
    const { element, tooltip } = put('<button title="A"><svg></svg></button>', 'B');
    expect(element.getAttribute('aria-label')).toBe('B');
    expect(element.hasAttribute('title')).toBe(false);
    tooltip.update(['C', 'D']);
    expect(element.getAttribute('aria-label')).toBe('C\nD');
    tooltip.update('');
    expect(element.hasAttribute('aria-label')).toBe(false);
    // An empty text removes the name but does not bring the title back. Only `destroy` does that,
    // otherwise the browser's own tooltip would appear in between.
    expect(element.hasAttribute('title')).toBe(false);
    tooltip.update('E');
    tooltip.destroy();
    expect(element.outerHTML).toBe('<button title="A"><svg></svg></button>');
  });

  test.each([
    ['a name of its own', '<button aria-label="刪除"></button>'],
    ['words of its own', '<button>刪除</button>'],
    ['a label beside it', '<label>名稱<input></label>'],
    ['a picture with words', '<img alt="刪除">'],
  ])('adds a description to an element that has %s', (_, markup) => {
    document.body.insertAdjacentHTML('afterbegin', markup);
    // `put` would attach to the label in the third case, so the control is looked up and the
    // tooltip is attached by hand. It is not in `attached`, and the test has to destroy it.
    const element = document.querySelector('button, input, img')!;
    const name = element.getAttribute('aria-label');
    const tooltip = attachTooltip(element, '刪除這一列');
    expect(element.getAttribute('aria-label')).toBe(name);
    expect(descriptionOf(element)).toBe('刪除這一列');
    tooltip.update('刪除');
    // A text that equals the words or the name of a button would be read twice, so its description
    // goes. The input and the picture keep theirs.
    expect(element.hasAttribute('aria-describedby')).toBe(element.tagName !== 'BUTTON');
    tooltip.destroy();
    expect(element.outerHTML).toBe(
      new DOMParser().parseFromString(markup, 'text/html').querySelector('button, input, img')!.outerHTML,
    );
  });

  test('follows a control whose text is replaced by an icon, or that gets a name later', async () => {
    const { element, tooltip } = put('<button>儲存</button>', '儲存檔案');
    element.innerHTML = '<svg></svg>';
    await expect.poll(() => element.getAttribute('aria-label')).toBe('儲存檔案');
    expect(element.hasAttribute('aria-describedby')).toBe(false);
    // The name no longer equals the one the tooltip wrote, so it belongs to other code. The text
    // moves back to the description, and `destroy` leaves this name in place.
    element.setAttribute('aria-label', '存');
    await expect.poll(() => descriptionOf(element)).toBe('儲存檔案');
    tooltip.destroy();
    expect(element.outerHTML).toBe('<button aria-label="存"><svg></svg></button>');
  });

  test('describes an element and the disabled controls in it, also after changes', async () => {
    const { element, tooltip } = put(
      '<span><button disabled aria-describedby="own">刪除</button><input><i aria-disabled="true">唯讀</i></span>',
      '唯讀',
    );
    const [button, input, mark] = [...element.children] as [HTMLButtonElement, HTMLInputElement, HTMLElement];
    const id = element.getAttribute('aria-describedby')!;
    expect(button.getAttribute('aria-describedby')).toBe(`own ${id}`);
    // The input is enabled, and the mark already says the same words as the tooltip.
    expect([input, mark].map((each) => each.hasAttribute('aria-describedby'))).toEqual([false, false]);

    // Other code overwrites the whole attribute, and the id must be appended to the new value.
    button.setAttribute('aria-describedby', 'new');
    input.disabled = true;
    mark.textContent = '檢視';
    await expect.poll(() => button.getAttribute('aria-describedby')).toBe(`new ${id}`);
    expect([input, mark].map((each) => each.getAttribute('aria-describedby'))).toEqual([id, id]);
    input.disabled = false;
    await expect.poll(() => input.hasAttribute('aria-describedby')).toBe(false);

    tooltip.update('');
    // `~=` matches the id as one word of a list, so it would also find "new" followed by the id.
    expect(element.querySelectorAll(`[aria-describedby~="${id}"]`)).toHaveLength(0);
    expect(document.getElementById(id)).toBeNull();
    tooltip.update('唯讀');
    expect(element.getAttribute('aria-describedby')).not.toBe(id);
  });
});
