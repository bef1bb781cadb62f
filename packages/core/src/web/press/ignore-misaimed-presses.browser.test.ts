/*
 * Checks when a press is blocked because its target came under the pointer without the person's
 * doing, and when it must get through. `drawList` and `draw` build the page, install
 * `ignoreMisaimedPresses` on the window and undo both at the end of the test, while listeners on
 * the page record what got through. The outcome depends on the time between a change and a press,
 * so many tests pace the mouse with helpers of the test kit or measure from the event that
 * reported the new target.
 */
import type { Target } from '@velmora/test-kit/element-of';
import { clickHere, clickSteadily, untilHandRests } from '@velmora/test-kit/mouse';
import { expect, onTestFinished, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { ignoreMisaimedPresses } from './ignore-misaimed-presses';

/**
 * Presses wherever the pointer is already resting. `userEvent.click` would first move it onto an
 * element, and such a movement is what these tests must leave out.
 */
const press = async () => {
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
};
/** The program sees the pace of a double click, however busy the computer is. */
const doubleClick = (target: Target) => clickSteadily(target, 2, 100);
const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Looks for the row first and then for its button or card, so a point beside the button works too.
 * A point outside all rows throws.
 */
const buttonAt = (y: number) =>
  document.elementFromPoint(20, y)!.closest('p')!.querySelector<HTMLElement>('*')!;

/**
 * A long list of numbered buttons below something that may grow, and the numbers that were pressed. With another `tag`,
 * they are cards that can be pressed without being buttons.
 */
function drawList(tag = 'button') {
  const list = document.body.appendChild(document.createElement('main'));
  // With scroll anchoring, the browser would make up for the growth of the box above, and the rows
  // would stay where they are.
  list.style.cssText = 'height: 300px; overflow: auto; overflow-anchor: none';
  const rows = Array.from(
    { length: 2000 },
    (_, at) => `<p><${tag} class="cursor-pointer">${at}</${tag}></p>`,
  );
  list.innerHTML = `<div></div>${rows.join('')}`;
  // Starts scrolled down, so that the box that grows is above the visible rows.
  list.scrollTop = 1000;
  const pressed: string[] = [];
  list.addEventListener('click', ({ target }) => pressed.push((target as Element).textContent));
  const stop = ignoreMisaimedPresses(window);
  onTestFinished(() => {
    stop();
    list.remove();
  });
  return { list, late: list.querySelector('div')!, pressed };
}

/**
 * Both shift the rows by 10 pixels at each call: `grow` pushes them down, and `scroll` moves them
 * up.
 */
const grow = (_: HTMLElement, late: HTMLElement) => (late.style.height = `${late.offsetHeight + 10}px`);
const scroll = (list: HTMLElement) => (list.scrollTop += 10);

test.each<[string, string, (list: HTMLElement, late: HTMLElement) => void]>([
  ['button', 'a picture above it grows', grow],
  ['button', 'its list follows the newest message', scroll],
  ['span', 'a picture above its card grows', grow],
])('a press has no effect on a %s that has moved under the pointer because %s', async (tag, _, move) => {
  const { list, late, pressed } = drawList(tag);
  await untilHandRests();
  let isMoving = true;
  // Ends the loop below even if an expectation fails. Otherwise it would go on during the
  // following tests.
  onTestFinished(() => void (isMoving = false));

  const aimed = buttonAt(100);
  await userEvent.hover(aimed);
  // The press may come at any time, so the rows go on moving until it has come.
  void (async () => {
    for (; isMoving; await nextFrame()) move(list, late);
  })();
  // The press must wait until the browser has noticed that the aimed element is no longer under
  // the pointer.
  await expect.poll(() => aimed.matches(':hover')).toBe(false);
  await press();
  // A touch is never blocked, because a finger has no pointer that could rest on a moving button.
  const touch = new PointerEvent('pointerdown', {
    pointerType: 'touch',
    clientX: 20,
    clientY: 250,
    bubbles: true,
    cancelable: true,
  });
  buttonAt(250).dispatchEvent(touch);
  expect(touch.defaultPrevented).toBe(false);
  isMoving = false;
  await nextFrame();
  expect(pressed).toEqual([]);
  // A blocked press must not move the focus either.
  expect(document.activeElement).toBe(document.body);

  // After the pointer was moved to something else, a press has its normal effect.
  const next = buttonAt(200);
  await userEvent.hover(next);
  await press();
  expect(pressed).toEqual([next.textContent]);
});

test('a press works on a button that has moved under the pointer because the person clicked or pressed a key', async () => {
  const { list, pressed } = drawList();
  const first = buttonAt(100);
  const next = first.closest('p')!.nextElementSibling!.querySelector('button')!;
  // Scrolls by exactly the distance between the two rows, so that the next button comes to where
  // the first one was.
  const moveOn = () => (list.scrollTop += next.offsetTop - first.offsetTop);
  list.addEventListener('click', moveOn, { once: true });
  await clickSteadily(first, 2, 300);
  // `splice(0)` empties the record while reading it, so the next expectation sees only later
  // presses.
  expect(pressed.splice(0)).toEqual([first.textContent, next.textContent]);

  const last = buttonAt(200);
  await userEvent.hover(last);
  // This time a key moves the list. The pointer stays where it is, and the press must still count,
  // because the person caused the change.
  window.addEventListener('keydown', moveOn, { once: true });
  await userEvent.keyboard('{PageDown}');
  await nextFrame();
  await press();
  expect(pressed).toHaveLength(1);
});

test('after a click has closed a menu, the next one reaches the button that it had covered, even if something else moves at that moment', async () => {
  const { list, pressed } = drawList();
  const aimed = buttonAt(100);
  const menu = document.body.appendChild(document.createElement('button'));
  const below = document.body.appendChild(document.createElement('p'));
  below.textContent = '說明';
  onTestFinished(() => below.remove());
  const { left, top, width, height } = aimed.getBoundingClientRect();
  menu.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
  menu.addEventListener('click', () => {
    menu.remove();
    // The shorter list pulls up the paragraph after it. This is the other movement that happens
    // while the menu closes, and it must not block the press on the uncovered button.
    list.style.height = '280px';
  });
  await clickSteadily(menu, 2, 300);
  expect(pressed).toEqual([aimed.textContent]);
});

function draw(html: string): HTMLElement {
  const root = document.createElement('main');
  root.innerHTML = html;
  document.body.append(root);
  const stop = ignoreMisaimedPresses(window);
  onTestFinished(() => {
    stop();
    root.remove();
  });
  return root;
}

test('the second click of a double click has no effect on something that has just moved or opened under the pointer', async () => {
  const root = draw(
    '<ul><li><button>一</button></li><li><button>二</button></li><li><button>三</button></li></ul>',
  );
  // Each click removes its row, so the next row moves up under the resting pointer.
  root.addEventListener('click', ({ target }) => (target as Element).closest('li')?.remove());
  await doubleClick(page.getByRole('button', { name: '一' }));
  expect(root.textContent).toBe('二三');
  // A new single click and a key press have their normal effect. The pointer moves first: on a busy computer, 二 has only
  // just come under it.
  await userEvent.hover(page.getByRole('button', { name: '三' }));
  await userEvent.click(page.getByRole('button', { name: '二' }));
  // The pressed button is gone, so Tab goes on to 三, and Enter then removes the last row.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(root.textContent).toBe('');

  root.innerHTML = '<p>說明</p><button>刪除</button>';
  const cover = document.createElement('div');
  cover.style.cssText = 'position: fixed; inset: 0';
  let presses = 0;
  cover.addEventListener('click', () => (presses += 1));
  // The first click puts the cover under the pointer, so the second click of the double click
  // lands on it. Only the separate click afterwards may count, which makes one press in all. The
  // listener that removes rows finds no `li` here and does nothing.
  root.addEventListener('click', () => document.body.append(cover), { once: true });
  await doubleClick(page.getByRole('button', { name: '刪除' }));
  await userEvent.click(cover);
  cover.remove();
  expect(presses).toBe(1);
});

test('a double click on something that is no control, such as a day, leaves the focus in the dialog that it opens', async () => {
  const root = draw('<p>25</p>');
  const dialog = document.createElement('div');
  dialog.style.cssText = 'position: fixed; inset: 0';
  dialog.innerHTML = '<input>';
  // The list of a select opens as soon as it is pressed, and takes the focus.
  dialog.addEventListener('pointerdown', () => dialog.querySelector('input')!.blur());
  onTestFinished(() => dialog.remove());
  const open = () => {
    document.body.append(dialog);
    dialog.querySelector('input')!.focus();
  };
  root.addEventListener('click', open, { once: true });
  // The second press lands on the dialog. If it got through, the listener above would take the
  // focus away from the input.
  await clickSteadily(page.getByText('25'), 2, 300);
  expect(document.activeElement).toBe(dialog.firstElementChild);
});

test('a double click on the item of a menu selects no word of the text below it', async () => {
  const cover = 'position: fixed; left: 0; top: 0';
  // Both elements lie at the same place, and the item is on top because it comes later.
  const root = draw(
    `<div contenteditable="true" style="${cover}">港口的大地圖</div><div role="menuitem" style="${cover}">複製</div>`,
  );
  root.querySelector<HTMLElement>('[contenteditable]')!.focus();
  // The items of some menus act when they are pressed, and leave the focus in the text.
  root.querySelector('[role=menuitem]')!.addEventListener('mousedown', (event) => {
    // Preventing the default of mousedown keeps the focus in the text. Once the item is removed,
    // the second press lands on that text, where the browser would select a word.
    event.preventDefault();
    (event.target as Element).remove();
  });
  await doubleClick(page.getByRole('menuitem'));
  expect(String(getSelection())).toBe('');
});

test('a stepper, the label of a check box and a card that opens with a double click receive both clicks, and a link only the first', async () => {
  const root =
    draw(`<button>下個月</button><a href="#shop">網站</a><label><span>全選</span><input type="checkbox"></label>
    <div id="card"><p>估價單</p></div>`);
  const heard: string[] = [];
  for (const type of ['click', 'dblclick', 'change'])
    root.addEventListener(type, ({ target }) => heard.push(`${type} ${(target as Element).textContent}`));

  await doubleClick(page.getByRole('button', { name: '下個月' }));
  expect(heard.splice(0)).toEqual(['click 下個月', 'click 下個月', 'dblclick 下個月']);

  await doubleClick(page.getByRole('link'));
  // The second click on a link is held back, so no dblclick follows.
  expect(heard.splice(0)).toEqual(['click 網站']);

  const text = root.appendChild(document.createElement('div'));
  text.contentEditable = 'true';
  // In editable text, the second press on a link must get through, because otherwise the browser
  // would not select the word.
  text.innerHTML = '看<a href="#port">港口</a>';
  await doubleClick(page.getByText('港口'));
  expect(String(getSelection())).toBe('港口');
  text.remove();
  heard.length = 0;

  await doubleClick(page.getByText('全選'));
  // The browser follows each click on the label with one on the check box, so only the changes are
  // counted. Two of them show that both clicks arrived.
  expect(heard.splice(0).filter((line) => line.startsWith('change'))).toHaveLength(2);

  // The text of the card is drawn again after the first click.
  const card = root.querySelector('#card')!;
  // The second click lands on a new paragraph in the same card, and the two clicks must still make
  // a double click.
  card.addEventListener('click', () => (card.innerHTML = '<p>估價單</p>'), { once: true });
  await doubleClick(page.getByText('估價單'));
  expect(heard.splice(0)).toContain('dblclick 估價單');
});

test.each([
  // In each case, only the second click has no effect, because it counts as part of a double click.
  [300, 10, 1],
  [350, 3, 8],
  [450, 2, 9],
  [200, 2, 9],
])('at a pause of %i ms, %i clicks on × leave %i of ten rows', async (pause, clicks, left) => {
  // When a row is removed, the × of the next row takes its place, so a quick series of clicks
  // could empty the list.
  const root = draw(`<ul>${'<li><button>×</button></li>'.repeat(10)}</ul>`);
  root.addEventListener('click', ({ target }) => (target as Element).closest('li')?.remove());
  // One click of each series is lost. Ten clicks therefore remove nine rows and leave 1, three
  // remove two and leave 8, and two remove one and leave 9.
  await clickSteadily(root.querySelector('button')!, clicks, pause);
  expect(root.querySelectorAll('li')).toHaveLength(left);
});

test('a toast and a question that come under the resting pointer cannot be pressed before the person can have seen them', async () => {
  const root = draw('<ul><li><p>一行字</p></li></ul>');
  const pressed: string[] = [];
  root.addEventListener('click', ({ target }) => pressed.push((target as Element).textContent));
  const [text] = root.querySelectorAll('p');
  let cameAt = 0;
  await userEvent.hover(text!);
  const show = async (html: string) => {
    const { left, top } = text!.getBoundingClientRect();
    const place = root.appendChild(document.createElement('div'));
    // Places the popover at the corner of the text, so that its wide button opens under the
    // pointer, which does not move.
    place.style.cssText = `inset: ${top}px auto auto ${left}px; margin: 0; padding: 0; border: 0`;
    place.popover = 'manual';
    place.innerHTML = html;
    place.showPopover();
    const button = place.querySelector('button')!;
    // The time comes from the event itself, so delays of the test do not distort the pause. If the
    // button came at 5000 and `pressAfter(100)` is called at 5040, it passes the remaining 60 to
    // `clickHere`.
    button.addEventListener('pointerover', (event) => (cameAt = event.timeStamp), { once: true });
    button.style.cssText = 'width: 100vw; height: 40px';
    await expect.poll(() => button.matches(':hover')).toBe(true);
    return button;
  };
  /** Presses so long after the button has come under the pointer. */
  const pressAfter = (pause: number) => clickHere(text!, [cameAt + pause - new Event('now').timeStamp]);
  await untilHandRests();
  const toast = await show('<button>開啟</button>');
  await pressAfter(100);
  expect(pressed).toEqual([]);
  // Also counted from the moment when the toast came, so the blocked press before it does not
  // start the wait again.
  await pressAfter(500);
  expect(pressed.splice(0)).toEqual(['開啟']);
  toast.parentElement!.remove();

  const question = await show('<button data-decides>同意</button>');
  // A button with `data-decides` is still blocked after 350 ms, and the test then allows it 1500
  // ms, whereas 500 ms were enough for the toast.
  await pressAfter(350);
  expect(pressed).toEqual([]);
  await pressAfter(1500);
  expect(pressed.splice(0)).toEqual(['同意']);
  question.parentElement!.remove();

  // A movement shows that the person has seen it.
  const next = await show('<button data-decides>同意</button>');
  // Unlike `pressAfter`, this moves the pointer to the middle of the wide button before pressing,
  // so no pause is needed.
  await userEvent.click(next);
  expect(pressed).toEqual(['同意']);
});

test('a question that comes under the pointer cannot be pressed at once by a hand that trembles, and a button beside the pointer can', async () => {
  const root = draw('<button>一</button><button>二</button>');
  const [first, second] = root.querySelectorAll('button');
  root.style.cssText = 'position: fixed; inset: 0 auto auto 0; display: flex';
  await userEvent.hover(first!);
  const { right, top } = first!.getBoundingClientRect();
  /** What a busy browser sends at once. With the real mouse, it may draw a frame before. */
  const send = (target: Element, x: number, ...types: string[]) => {
    const mouse = { pointerType: 'mouse', clientX: x, clientY: top + 5, movementX: 1 };
    const options = { ...mouse, bubbles: true, cancelable: true };
    // `dispatchEvent` returns false for an event that was cancelled, and `every` stops there. The
    // result is true only if none of the events was blocked.
    return types.every((type) => target.dispatchEvent(new PointerEvent(type, options)));
  };
  send(first!, right - 1, 'pointermove');
  // The pointer moves by only 1.5 pixels, but it crosses to a button that was already there, so
  // the press counts.
  expect(send(second!, right + 0.5, 'pointerover', 'pointermove', 'pointerdown')).toBe(true);

  send(first!, 5, 'pointerover', 'pointermove');
  root.innerHTML = '<button data-decides>同意</button>';
  // The pointer moves by one pixel, from 5 to 6, within a question that has just replaced the
  // buttons. So small a movement does not show that the person has seen it.
  expect(send(root.firstElementChild!, 6, 'pointerover', 'pointermove', 'pointerdown')).toBe(false);
});

test('a group that is folded and unfolded by two quick clicks is open again', async () => {
  const root = draw('<button aria-expanded="true">群組</button>');
  const button = root.querySelector('button')!;
  button.addEventListener('click', () => (button.ariaExpanded = String(button.ariaExpanded !== 'true')));
  // The state goes from true to false and back to true. If the second click were lost, the group
  // would stay folded.
  await clickSteadily(button, 2, 350);
  expect(button.ariaExpanded).toBe('true');
});

test('a double click on a button that opens a menu leaves it open', async () => {
  const root = draw('<button aria-haspopup="menu" aria-expanded="false">更多</button>');
  const button = root.querySelector('button')!;
  // The state changes as soon as the button is pressed, as with a menu that opens on pointerdown.
  // A second press that got through would close it again, so it must be held back before it
  // reaches the button. The single click at the end is a new act and does close the menu.
  button.addEventListener('pointerdown', () => {
    button.ariaExpanded = String(button.ariaExpanded !== 'true');
  });
  await clickSteadily(button, 2, 350);
  expect(button.ariaExpanded).toBe('true');
  await clickSteadily(button, 1, 0);
  expect(button.ariaExpanded).toBe('false');
});

test('a press on what the person has scrolled to has its normal effect at once', async () => {
  const { pressed } = drawList();
  const before = buttonAt(100);
  await userEvent.hover(before);
  await untilHandRests();
  // The rows move under a resting pointer as in the first test, but here the person turned the
  // wheel, so the press must count without a pause.
  await userEvent.wheel(before, { delta: { y: 200 } });
  await expect.poll(() => before.matches(':hover')).toBe(false);
  await press();
  expect(pressed).toHaveLength(1);
});

test('while nothing else moves, a press has no effect on a button that has just come under the pointer, but works on one that was uncovered long before', async () => {
  const cover = 'position: fixed; left: 0; top: 0';
  // 一 is drawn later and covers 二, so it is the one that is hovered at first.
  const root = draw(`<button style="${cover}">二</button><button style="${cover}">一</button>`);
  const [second, first] = root.querySelectorAll('button');
  const pressed: string[] = [];
  root.addEventListener('click', ({ target }) => pressed.push((target as Element).textContent));
  await userEvent.hover(first!);
  await untilHandRests();
  // The browser does not look again for what is under the pointer, because nothing has moved.
  first!.style.pointerEvents = 'none';
  // After a second, 二 counts as seen, although no event has reported it under the pointer.
  await clickHere(second!, [1000]);
  expect(pressed.splice(0)).toEqual(['二']);

  const third = Object.assign(document.createElement('button'), { textContent: '三' });
  third.style.cssText = cover;
  // 一 still lets the pointer through, so the new button is what lies under it. It came only 100 ms
  // before the press, which therefore has no effect.
  await clickJustAfter(() => second!.replaceWith(third), third);
  expect(pressed).toEqual([]);
});

test('a button can be pressed at once after its icon has changed', async () => {
  const root = draw('<button><b>檢視</b></button>');
  const button = root.querySelector('button')!;
  let presses = 0;
  button.addEventListener('click', () => (presses += 1));
  await userEvent.hover(button);
  // Only the `b` is new. The browser reports it under the pointer, but the button around it was
  // there before, so the press counts even after 100 ms.
  await clickJustAfter(() => (button.innerHTML = '<b>編輯</b>'), button);
  expect(presses).toBe(1);
});

/** Clicks on the target 100 ms after a change that nobody caused has come under the resting pointer. */
async function clickJustAfter(change: () => void, target: HTMLElement) {
  await untilHandRests();
  let cameAt = 0;
  const options = { once: true, capture: true };
  // Hears the first pointerover after the change, in the capture phase, whichever element it is
  // for. The listener must be added before `change` runs, or the event could be missed.
  window.addEventListener('pointerover', ({ timeStamp }) => (cameAt = timeStamp), options);
  change();
  await expect.poll(() => cameAt).toBeGreaterThan(0);
  // Subtracts the time that polling has taken, so the pause is counted from the arrival of the
  // target and not from this line.
  await clickHere(target, [cameAt + 100 - new Event('now').timeStamp]);
}
