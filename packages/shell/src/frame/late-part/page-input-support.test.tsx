/*
 * Tests the shared input support with real mouse and keyboard input on a small `main` element.
 * Each test installs the support itself and removes it at the end, because its listeners cover the
 * whole document and would affect the next test.
 */
import { registerLayer } from '@velmora/core/web/keyboard/page-keys';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { untilHandRests } from '@velmora/test-kit/mouse';
import { expect, onTestFinished, test, vi } from 'vitest';
import { commands, userEvent } from 'vitest/browser';
import { addPageInputSupport } from './page-input-support';

test('on the whole page, a press has no effect on what has just moved under the pointer', async () => {
  const frame = document.body.appendChild(document.createElement('main'));
  frame.innerHTML = '<div></div><button>甲</button><br><button>乙</button>';
  await untilHandRests();
  const stop = addPageInputSupport(frame);
  let isMoving = true;
  // Runs even if an expectation fails. Without `isMoving = false`, the loop below would go on
  // forever.
  onTestFinished(() => {
    isMoving = false;
    stop();
    frame.remove();
  });
  const pressed = vi.fn();
  frame.addEventListener('click', pressed);

  // The matches come in document order: first the empty `div`, then the second button. Making the
  // `div` as high as one button pushes both down, so the first button lands where the second one
  // was.
  const [late, aimed] = frame.querySelectorAll<HTMLElement>('div, button:last-child');
  await userEvent.hover(aimed!);
  // The press may come at any time, so until then the buttons take turns under the pointer.
  void (async () => {
    for (let isAway = true; isMoving; isAway = !isAway) {
      late!.style.height = isAway ? `${aimed!.offsetHeight}px` : '0';
      // The browser updates `:hover` only after it has drawn the move, so each turn waits until
      // the pointer is really over the other button.
      while (isMoving && aimed!.matches(':hover') === isAway) await nextFrames();
    }
  })();
  // Now the first button has just arrived under the pointer. The press is sent as bare down and
  // up, because an ordinary click would first aim at an element.
  await expect.poll(() => aimed!.matches(':hover')).toBe(false);
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
  expect(pressed).not.toHaveBeenCalled();
});

test('on the whole page, undo in a dialog does not change the text behind it', async () => {
  const frame = document.body.appendChild(document.createElement('main'));
  frame.innerHTML = '<input><button>取消</button>';
  // The layer stands for an open dialog that contains only the button. The input stays outside it.
  const stops = [addPageInputSupport(frame), registerLayer(() => frame.querySelector('button'))];
  onTestFinished(() => {
    for (const stop of stops) stop();
    frame.remove();
  });
  const behind = frame.querySelector('input')!;
  // Typing gives the browser something to undo. If undo reached the input from the dialog, its
  // value would be empty again.
  await userEvent.type(behind, 'a');
  frame.querySelector('button')!.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(behind.value).toBe('a');
});
