/*
 * Sends real double clicks and held keys to small pages on which the first click or key press
 * removes, opens or focuses something. `draw` installs `keepClickBurst` on the window, where it
 * handles events in the capture phase, before the listeners that the tests add. The tests then
 * check which events still arrived, or what became of the page. In the key strings, `{Enter>3/}`
 * is one press that sends three `keydown` events, of which the last two are repeats.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keepClickBurst } from './keep-click-burst';

function draw(html: string): HTMLElement {
  const root = document.createElement('main');
  root.innerHTML = html;
  document.body.append(root);
  const stop = keepClickBurst(window);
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
  // The first click on 一 removes its row, so 二 moves up under the pointer before the second click.
  root.addEventListener('click', ({ target }) => (target as Element).closest('li')?.remove());
  await userEvent.dblClick(page.getByRole('button', { name: '一' }));
  expect(root.textContent).toBe('二三');
  // A new single click and a key press have their normal effect.
  await userEvent.click(page.getByRole('button', { name: '二' }));
  // The click that Enter causes has a `detail` of 0, so it does not count as part of a series of
  // clicks.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(root.textContent).toBe('');

  root.innerHTML = '<button>刪除</button>';
  const cover = document.createElement('div');
  cover.style.cssText = 'position: fixed; inset: 0';
  let presses = 0;
  cover.addEventListener('click', () => (presses += 1));
  // The cover appears between the two clicks and receives the second one. That one is stopped, so
  // the later single click makes `presses` 1 and not 2.
  root.addEventListener('click', () => document.body.append(cover), { once: true });
  await userEvent.dblClick(page.getByRole('button', { name: '刪除' }));
  await userEvent.click(cover);
  cover.remove();
  expect(presses).toBe(1);
});

test('the second press of a double click selects a word only in a text box that the first one has opened', async () => {
  const cover = 'position: fixed; inset: 0';
  // Both elements fill the window and the menu item is on top, so the second press reaches the
  // text once the item is gone.
  const root = draw(
    `<div contenteditable="true" style="${cover}">港口的大地圖</div><div role="menuitem" style="${cover}">複製</div>`,
  );
  const editor = root.querySelector<HTMLElement>('[contenteditable]')!;
  const item = root.querySelector('[role=menuitem]')!;
  const position = { x: 5, y: 5 };
  const pressTwice = () => userEvent.dblClick(page.getByRole('menuitem'), { position });

  // The items of some menus act when they are pressed, and leave the focus in the text.
  editor.focus();
  item.addEventListener(
    'mousedown',
    (event) => {
      // Keeps the focus in the editor. It therefore had the focus before the first press too, and
      // the second press is not taken for one into a newly opened text box.
      event.preventDefault();
      item.remove();
    },
    { once: true },
  );
  await pressTwice();
  expect(String(getSelection())).toBe('');

  // Now the editor gets the focus from the first click, so the second `mousedown` may select a
  // word.
  editor.blur();
  root.append(item);
  item.addEventListener('click', () => {
    item.remove();
    editor.focus();
  });
  await pressTwice();
  expect(String(getSelection())).not.toBe('');
});

test('Enter that is held down does not press the next button that gets the focus', async () => {
  const root = draw('<button>一</button><button>二</button><button>三</button>');
  root.addEventListener('click', ({ target }) => {
    // Removes the pressed button and focuses the next one, so the repeats of Enter arrive at a
    // button that was not pressed.
    (target as Element).remove();
    root.querySelector('button')?.focus();
  });
  root.querySelector('button')!.focus();
  await userEvent.keyboard('{Enter>3/}');
  expect(root.textContent).toBe('二三');
  await userEvent.keyboard('{Enter}');
  expect(root.textContent).toBe('三');
});

test('Enter that is held down presses a button only once, and goes on adding lines to a text', async () => {
  const root = draw('<button>新增</button><textarea></textarea>');
  root.querySelector('button')!.addEventListener('click', () => root.append('列'));
  await userEvent.keyboard('{Tab}{Enter>3/}{Tab}{Enter>3/}');
  // Typed lines change the `value` of the text box but not its `textContent`, so the first string
  // shows just the one added 列.
  expect([root.textContent, root.querySelector('textarea')!.value]).toEqual(['新增列', '\n\n\n']);
});

test('the Enter that picks from the list of a text adds no lines to the text while it is held down', async () => {
  const root = draw('<textarea aria-activedescendant="title"></textarea>');
  const text = root.querySelector('textarea')!;
  const pick = (event: KeyboardEvent) => {
    event.preventDefault();
    // The attribute is gone when the repeats arrive. They are stopped because the first Enter was
    // noted as a pick, before this listener ran.
    text.removeAttribute('aria-activedescendant');
  };
  text.addEventListener('keydown', pick, { once: true });
  text.focus();
  await userEvent.keyboard('{Enter>3/}');
  expect(text.value).toBe('');
  // A new press without the attribute is ordinary typing, so both of its events add a line.
  await userEvent.keyboard('{Enter>2/}');
  expect(text.value).toBe('\n\n');
});

test('the Enter that opens a question does not also answer it while it is held down', async () => {
  const root = draw('<button>複製</button><form><input value="估價單 的複本"></form>');
  const box = root.querySelector('input')!;
  let answers = 0;
  root.querySelector('form')!.addEventListener('submit', (event) => {
    // Without this, the browser would submit the form and leave the test page.
    event.preventDefault();
    answers += 1;
  });
  root.querySelector('button')!.addEventListener('click', () => box.focus());
  root.querySelector('button')!.focus();
  await userEvent.keyboard('{Enter>3/}');
  expect([answers, document.activeElement]).toEqual([0, box]);
  await userEvent.keyboard('{Enter}');
  expect(answers).toBe(1);
});

test('a key that is held down only has an effect where it was pressed, and Escape only has its first one', async () => {
  const root = draw('<textarea>甲</textarea><textarea>估價單</textarea><div tabindex="0"></div>');
  const [first, second] = root.querySelectorAll('textarea');
  const card = root.querySelector('div')!;
  const heard: string[] = [];
  card.addEventListener('keydown', ({ key }) => heard.push(key));
  // The first Backspace empties this text and moves the focus, so the three repeats arrive at the
  // second text, which must stay whole.
  first!.addEventListener('input', () => second!.focus());
  first!.focus();
  await userEvent.keyboard('{End}{Backspace>4/}');
  expect([first!.value, second!.value, document.activeElement]).toEqual(['', '估價單', second]);

  card.focus();
  // Delete repeats on the element where it was pressed, so all three arrive. Escape arrives once
  // for the held press and once for the new one.
  await userEvent.keyboard('{Delete>3/}{Escape>3/}{Escape}');
  expect(heard).toEqual(['Delete', 'Delete', 'Delete', 'Escape', 'Escape']);

  // While Backspace is held down, it first deletes the unfinished word of an input method, as `Process`, and then the
  // text before it.
  const isTaken = (key: string, repeat: boolean) =>
    second!.dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true }));
  expect([isTaken('Process', false), isTaken('Backspace', true)]).toEqual([true, true]);
});

test('the space bar that is held down goes on scrolling a dialog whose content gets the focus at its first press', async () => {
  const root = draw(
    '<div tabindex="-1"><div tabindex="-1" style="height: 100px; overflow: auto"></div></div>',
  );
  const [card, body] = root.querySelectorAll('div');
  body!.innerHTML = '<p style="height: 5000px"></p>';
  const scrolled: boolean[] = [];
  body!.addEventListener('keydown', (event) => scrolled.push(!event.defaultPrevented));
  // The first space arrives at the card, and the two repeats at the content. They may go on
  // although the focus has moved, because neither element is pressed by keys.
  card!.addEventListener('keydown', () => body!.focus());
  card!.focus();
  await userEvent.keyboard('{ >3/}');
  expect(scrolled).toEqual([true, true]);
});

test('a stepper, the label of a check box and a card that opens with a double click receive both clicks, and a link only the first', async () => {
  const root =
    draw(`<button>下個月</button><a href="#shop">網站</a><label><span>全選</span><input type="checkbox"></label>
    <div id="card"><p>估價單</p></div><ul><li><button data-focus-key="pin">釘選</button></li></ul>`);
  const heard: string[] = [];
  for (const type of ['click', 'dblclick', 'change'])
    root.addEventListener(type, ({ target }) => heard.push(`${type} ${(target as Element).textContent}`));

  await userEvent.dblClick(page.getByRole('button', { name: '下個月' }));
  expect(heard.splice(0)).toEqual(['click 下個月', 'click 下個月', 'dblclick 下個月']);

  await userEvent.dblClick(page.getByRole('link'));
  // The second `click` is missing, but the `dblclick` still arrives, because for links just the
  // type `click` is refused.
  expect(heard.splice(0)).toEqual(['click 網站', 'dblclick 網站']);

  await userEvent.dblClick(page.getByText('全選'));
  // The label also causes a click on its check box, so the changes are counted instead: one ticks
  // the box and one clears it.
  expect(heard.splice(0).filter((line) => line.startsWith('change'))).toHaveLength(2);

  // The text of the card is drawn again after the first click.
  const card = root.querySelector('#card')!;
  card.addEventListener('click', () => (card.innerHTML = '<p>估價單</p>'), { once: true });
  await userEvent.dblClick(page.getByText('估價單'));
  expect(heard.splice(0)).toContain('dblclick 估價單');

  // The whole list may also be drawn again.
  const list = root.querySelector('ul')!;
  // Here even the button is replaced by a new element with the same markup, and the double click
  // must still count as meant for it.
  list.addEventListener('click', () => (list.innerHTML = String(list.innerHTML)), { once: true });
  await userEvent.dblClick(page.getByRole('button', { name: '釘選' }));
  expect(heard.splice(0)).toContain('dblclick 釘選');
});
