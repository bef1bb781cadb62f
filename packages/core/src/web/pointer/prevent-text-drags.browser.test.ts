/*
 * Selects all text of the page, pulls from a canvas, a button and a draggable card in turn, and
 * compares the events that reach the root. A pull that the page handles ends with pointerup,
 * whereas a drag of the browser cancels the pointer.
 */
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { preventTextDrags } from './prevent-text-drags';

test('a canvas and a card can be dragged while all text of the page is selected', async () => {
  const root = document.body.appendChild(document.createElement('main'));
  root.innerHTML = `<p>說明</p>
    <div style="user-select: none"><canvas width="200" height="100"></canvas><button>握把</button><i>終點</i></div>
    <div id="card" draggable="true">出貨單</div><p>註腳</p>`;
  const stop = preventTextDrags(window);
  onTestFinished(() => {
    stop();
    root.remove();
  });
  const heard: string[] = [];
  for (const type of ['pointercancel', 'pointerup', 'dragstart', 'dragend'])
    root.addEventListener(type, ({ target }) => heard.push(`${type} ${(target as Element).id}`));
  const pull = async (selector: string) => {
    (document.activeElement as HTMLElement).blur();
    await userEvent.keyboard('{Control>}a{/Control}');
    expect(getSelection()!.toString()).toContain('說明');
    heard.length = 0;
    const held = await pickUp(root.querySelector(selector)!);
    await held.moveTo(root.querySelector('i')!);
    await held.release();
    // A prevented dragstart still bubbles to the root, so only the one of the card is kept.
    return heard.filter((line) => !line.startsWith('dragstart') || line === 'dragstart card');
  };

  // Nothing follows the space because the `i` where the pull ends has no id.
  expect(await pull('canvas')).toEqual(['pointerup ']);
  expect(await pull('button')).toEqual(['pointerup ']);
  expect(await pull('#card')).toEqual(['dragstart card', 'pointercancel card', 'dragend card']);
});
