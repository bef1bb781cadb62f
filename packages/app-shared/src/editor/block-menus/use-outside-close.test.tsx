/*
 * Clicks through one small screen in a browser, first with the popup reported as closed and then
 * as open, and watches whether the hook calls close.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useOutsideClose } from './use-outside-close';

test('only a press outside of an open popup and its parts closes it', async () => {
  const close = vi.fn();
  function Screen({ open }: { open: boolean }) {
    useOutsideClose({ isOpen: () => open, inside: ['[data-box]', '[data-opener]'], close });
    return (
      <>
        <p data-box>
          <b>裡面</b>
        </p>
        <button data-opener>開關</button>
        <div onPointerDown={(event) => event.stopPropagation()}>旁邊</div>
      </>
    );
  }
  const screen = await render(<Screen open={false} />);
  await screen.getByText('旁邊').click();
  await screen.rerender(<Screen open />);
  await screen.getByText('裡面').click();
  await screen.getByText('開關').click();
  expect(close).not.toHaveBeenCalled();
  // This element stops its pointerdown from bubbling, so the call also proves that the hook hears
  // the event in the capture phase.
  await screen.getByText('旁邊').click();
  expect(close).toHaveBeenCalledOnce();
});
