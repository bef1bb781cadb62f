/*
 * Checks which key presses `limitHeldKeys` lets through: repeats of a held key, spaces and Enter
 * in text typed while a button has the focus, and a quick second Enter after a dialog has closed.
 * Tests about real effects, such as clicks, new lines or a moved focus, send keys through
 * `userEvent`, where `{Enter>3/}` means three keydowns before the release. Tests about pauses use
 * `pressAt`, which sets the time of the event itself and so needs no waiting.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { limitHeldKeys } from './limit-held-keys';

function draw(html: string): HTMLElement {
  const root = document.createElement('main');
  root.innerHTML = html;
  document.body.append(root);
  const stop = limitHeldKeys();
  onTestFinished(() => {
    stop();
    root.remove();
  });
  return root;
}

/** Presses a key at this time. Returns whether it has an effect. */
function pressAt(element: Element, key: string, timeStamp: number): boolean {
  // The event must be cancelable, because `dispatchEvent` returns false only if a listener has
  // prevented the default. A scripted key clicks or types nothing by itself, so the result tells
  // whether it was let through.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  // `timeStamp` can't be set through the constructor, so an own property hides the inherited one.
  Object.defineProperty(event, 'timeStamp', { value: timeStamp });
  return element.dispatchEvent(event);
}

test('Enter that is held down does not press the next button that gets the focus', async () => {
  const root = draw('<button>一</button><button>二</button><button>三</button>');
  root.addEventListener('click', ({ target }) => {
    // Each click removes its button and focuses the next, so every repeat that got through would
    // remove one more. One hold may therefore remove 一 only.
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
  expect([root.textContent, root.querySelector('textarea')!.value]).toEqual(['新增列', '\n\n\n']);
});

test('the Enter that picks from the list of a text adds no lines to the text while it is held down', async () => {
  // `aria-activedescendant` marks the text as having a list with a current choice, which the first
  // Enter picks.
  const root = draw('<textarea aria-activedescendant="title"></textarea>');
  const text = root.querySelector('textarea')!;
  const pick = (event: KeyboardEvent) => {
    event.preventDefault();
    text.removeAttribute('aria-activedescendant');
  };
  // The listener hears one keydown and closes the list with it. Nothing in the test stops the two
  // repeats after that, so the empty text shows that they were held back.
  text.addEventListener('keydown', pick, { once: true });
  text.focus();
  await userEvent.keyboard('{Enter>3/}');
  expect(text.value).toBe('');
  // A new press after the release adds lines again, repeats included.
  await userEvent.keyboard('{Enter>2/}');
  expect(text.value).toBe('\n\n');
});

test('the Enter that opens a question does not also answer it while it is held down', async () => {
  const root = draw('<button>複製</button><form><input value="估價單 的複本"></form>');
  const box = root.querySelector('input')!;
  let answers = 0;
  root.querySelector('form')!.addEventListener('submit', (event) => {
    event.preventDefault();
    answers += 1;
  });
  // The focus moves into the form during the first keydown, so the repeats arrive in a box where
  // Enter would submit it.
  root.querySelector('button')!.addEventListener('click', () => box.focus());
  root.querySelector('button')!.focus();
  await userEvent.keyboard('{Enter>3/}');
  expect([answers, document.activeElement]).toEqual([0, box]);
  await userEvent.keyboard('{Enter}');
  expect(answers).toBe(1);
});

test('a key that is held down only has an effect where it was pressed, and Escape only has an effect once', async () => {
  const root = draw('<textarea>甲</textarea><textarea>估價單</textarea><div tabindex="0"></div>');
  const [first, second] = root.querySelectorAll('textarea');
  const card = root.querySelector('div')!;
  const heard: string[] = [];
  card.addEventListener('keydown', ({ key }) => heard.push(key));
  // The first Backspace empties 甲 and moves the focus. The other three arrive in the second text,
  // which must stay whole.
  first!.addEventListener('input', () => second!.focus());
  first!.focus();
  await userEvent.keyboard('{End}{Backspace>4/}');
  expect([first!.value, second!.value, document.activeElement]).toEqual(['', '估價單', second]);

  card.focus();
  await userEvent.keyboard('{Delete>3/}{Escape>3/}{Escape}');
  // On an element that is no text, the held Delete is heard once. Escape is heard once for the
  // hold and once for the new press.
  expect(heard).toEqual(['Delete', 'Escape', 'Escape']);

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
  // The first keydown goes to the card and moves the focus, so the body hears just the two
  // repeats. Both must arrive without their default prevented, or the scrolling would stop.
  card!.addEventListener('keydown', () => body!.focus());
  card!.focus();
  await userEvent.keyboard('{ >3/}');
  expect(scrolled).toEqual([true, true]);
});

test('the spaces and the Enter of a text that is typed while a button has the focus do not press it, however long somebody pauses there', () => {
  const root = draw('<button>執行</button><button role="checkbox"></button><input>');
  const [run, box] = root.querySelectorAll('button');
  const text = (element: Element, keys: string, from: number) =>
    [...keys].map((key, at) => pressAt(element, key, from + at * 100));
  // The two refused keys are the spaces, at 400 and 700 ms. Letters and digits pass, as they don't
  // press a button.
  expect(text(run!, 'memo at 3', 0)).toEqual([true, true, true, true, false, true, true, false, true]);
  // The last character came at 800 ms, so a pause of 1200 ms does not end the text.
  expect(pressAt(run!, ' ', 2000)).toBe(false);
  // The first Enter ends the text.
  expect([pressAt(run!, 'Enter', 2010), pressAt(run!, 'Enter', 2050)]).toEqual([false, true]);
  // One letter is enough to start a text again, and the space after it is refused.
  expect([pressAt(run!, 'a', 2060), pressAt(run!, ' ', 2070)]).toEqual([true, false]);
  // A press of the pointer ends the text, so the next space counts as a press.
  run!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(pressAt(run!, ' ', 2100)).toBe(true);
  expect([pressAt(run!, 'a', 2200), pressAt(run!, ' ', 2900)]).toEqual([true, false]);
  // Moving the focus away and back ends the text too. Without that, the space at 2950 would be
  // refused like the one at 2900.
  box!.focus();
  run!.focus();
  expect(pressAt(run!, ' ', 2950)).toBe(true);
  // A letter that was typed elsewhere does not belong to such a text.
  expect([pressAt(root.querySelector('input')!, 'a', 3000), pressAt(box!, ' ', 3100)]).toEqual([true, true]);
});

test('after a letter by mistake, the second space presses the button, unless it follows at once or the key is held down', async () => {
  const root = draw('<button>執行</button>');
  const run = root.querySelector('button')!;
  let runs = 0;
  run.addEventListener('click', () => (runs += 1));
  // The first space still belongs to the mistyped `m`, and its repeats must not count as the
  // second space.
  await userEvent.keyboard('{Tab}m{ >3/}');
  expect(runs).toBe(0);
  expect(pressAt(run, 'm', 0)).toBe(true);
  // The space at 1300 follows the first by 300 ms and is refused as typed too soon. The one at
  // 1600 is 600 ms after the first and passes, although it is only 300 ms after the one before.
  expect([1000, 1300, 1600, 1700].map((at) => pressAt(run, ' ', at))).toEqual([false, false, true, true]);
  // The text is over once a space has pressed the button, so this Enter is not swallowed as the
  // end of a text.
  expect(pressAt(run, 'Enter', 1800)).toBe(true);
  // The spaces between typed words press nothing, however slowly they are typed.
  expect([...'a b c '].map((key, at) => pressAt(run, key, 3000 + at * 700))).toEqual([
    true,
    false,
    true,
    false,
    true,
    false,
  ]);
});

test('a shortcut with Alt is not typed text', async () => {
  const root = draw('<button>執行</button>');
  root.querySelector('button')!.addEventListener('click', () => root.append('了'));
  // If the T counted as typed text, the Enter would merely end that text and 了 would not be added.
  await userEvent.keyboard('{Tab}{Shift>}{Alt>}T{/Alt}{/Shift}{Enter}');
  expect(root.textContent).toBe('執行了');
});

// Each row holds the start of the test's name, the milliseconds from the Enter in the dialog to
// the next one on the button, what is pressed in between, and whether that last Enter passes.
test.each([
  ['the second press of a double press of Enter does not open', 200, [], false],
  ['an Enter after a pause opens', 600, [], true],
  ['an Enter after another key opens', 200, ['Tab'], true],
  ['an Enter after a press of the pointer opens', 200, ['pointer'], true],
])('%s the dialog again that the first one has closed', (_name, pause, keysBetween, opens) => {
  const root = draw('<button>新增</button><div role="dialog"><input></div>');
  const [open, name] = [root.querySelector('button')!, root.querySelector('input')!];
  // While the dialog is open, each press counts.
  expect([pressAt(open, 'Enter', 0), pressAt(name, 'Enter', 100)]).toEqual([true, true]);
  // Stands for the dialog closing on its Enter, which `pressAt` can't bring about.
  name.parentElement!.remove();
  for (const key of keysBetween) {
    if (key === 'pointer') open.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    else pressAt(open, key, 150);
  }
  // The dialog's Enter came at 100, so a pause of 200 means a press at 300, which is refused
  // unless a key or the pointer came at 150. With 600 it comes at 700 and passes by itself.
  expect(pressAt(open, 'Enter', 100 + pause)).toBe(opens);
});
