/*
 * Mounts small hooks in a real browser, since most of them depend on focus, keys, the viewport or
 * the order of React's effects. Several tests collect what was seen in an array and compare the
 * whole sequence at the end, so a state that lasts only a moment is not missed and an extra one is
 * noticed.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { StrictMode, useEffect, useRef, useState, type ReactNode } from 'react';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, onTestFinished, test } from 'vitest';
import { page as view, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { PlatformContext } from '../platform/platform-context';
import { useRowActs } from './row-acts';
import { useCopy } from './use-copy';
import { useDialogFocus } from './use-dialog-focus';
import { useEscapeCapture } from './use-escape-capture';
import { useFirstRowsFirst } from './use-first-rows-first';
import { useLatest } from './use-latest';
import { useMediaQuery } from './use-media-query';
import { useIsMounted } from './use-is-mounted';

test('`useLatest` is up to date before the first effect of a child, and `useIsMounted` returns false after the unmount', async () => {
  const seen: unknown[] = [];
  // React runs the effects of a child before those of its parent, so a value that the parent
  // updated in a plain effect would still be the old one here.
  function Child({ read, onPage }: { read: () => number; onPage: () => boolean }): ReactNode {
    useEffect(() => void seen.push([read(), onPage()]));
    return null;
  }
  let check = () => false;
  function Parent({ turn }: { turn: number }): ReactNode {
    const latest = useLatest(turn);
    check = useIsMounted();
    // During the first render the component is not mounted yet, which gives the leading false in
    // `seen`.
    if (turn === 1) seen.push(check());
    return <Child read={latest.read} onPage={check} />;
  }
  const { rerender, unmount } = await render(<Parent turn={1} />);
  await rerender(<Parent turn={2} />);
  expect(seen).toEqual([false, [1, true], [2, true]]);
  await unmount();
  expect(check()).toBe(false);
});

test('a long list shows its first rows at once and then all of them, also if it was empty before', async () => {
  const shown: number[] = [];
  const { rerender } = await renderHook((count: number = 0) => {
    const { length } = useFirstRowsFirst(Array.from({ length: count }, (_, place) => place));
    // Records a length only when it changes, so renders with the same length add nothing.
    useEffect(() => void shown.push(length), [length]);
  });
  await rerender(300);
  // The list grows from 0 to 300 rows, and the step of 40 must appear in between although the hook
  // was mounted with an empty list.
  await expect.poll(() => shown).toEqual([0, 40, 300]);
});

test('a media query draws its component again only when its result changes', async () => {
  const before = { width: window.innerWidth, height: window.innerHeight };
  let draws = 0;
  const { result } = await renderHook(() => {
    draws += 1;
    return useMediaQuery('(max-width: 700px)');
  });
  const drawn = draws;
  // 900 pixels is still above the limit of 700, so the result stays false and the draw count must
  // not move.
  await view.viewport(900, 600);
  expect([result.current, draws]).toEqual([false, drawn]);
  await view.viewport(600, 600);
  await expect.poll(() => result.current).toBe(true);
  // The viewport outlives this test, so it gets its old size back.
  await view.viewport(before.width, before.height);
});

test('Escape calls the handler of the last render, and none after the component was unmounted', async () => {
  const heard: string[] = [];
  const hook = await renderHook((turn: string = 'a') =>
    useEscapeCapture(
      () => null,
      () => heard.push(turn),
    ),
  );
  // The handler now closes over `b`; a listener that kept the first handler would record `a`.
  await hook.rerender('b');
  await userEvent.keyboard('{Escape}');
  await hook.unmount();
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual(['b']);
});

test('a dialog gets the focus when it opens, and returns it to the button that opened it', async () => {
  // Stands in for a dialog by calling both focus handlers from an effect, with events that can be
  // cancelled as those of a real dialog can.
  function Card(): ReactNode {
    const card = useRef<HTMLDivElement>(null);
    const { onMountAutoFocus, onUnmountAutoFocus } = useDialogFocus(card);
    useEffect(() => {
      onMountAutoFocus(new Event('mount', { cancelable: true }));
      return () => onUnmountAutoFocus(new Event('unmount', { cancelable: true }));
    }, [onMountAutoFocus, onUnmountAutoFocus]);
    return <div ref={card} tabIndex={-1} data-card />;
  }
  function Screen(): ReactNode {
    const [open, setOpen] = useState(false);
    return (
      <>
        <button onClick={() => setOpen(!open)}>開</button>
        {open && <Card />}
      </>
    );
  }
  const { getByRole } = await render(<Screen />);
  const button = (await getByRole('button').findElement()) as HTMLElement;
  // A click made by script does not move the focus, so the button must have it before the dialog
  // opens; otherwise there would be nothing to return it to.
  button.focus();
  button.click();
  await expect.poll(() => document.activeElement?.hasAttribute('data-card')).toBe(true);
  button.click();
  await expect.poll(() => document.activeElement).toBe(button);
});

test('a copy button says for a moment that it has worked', async () => {
  const written: string[] = [];
  const drawn: string[] = [];
  // `push` returns the new length, so this answers true after recording the text, as a clipboard
  // that took it.
  const clipboard = { writeText: async (text: string) => written.push(text) > 0 };
  function Button(): ReactNode {
    const { copy, justCopied } = useCopy();
    const words = justCopied() ? '已複製' : '複製';
    // Skips repeated draws, because `StrictMode` renders twice and only changes of the text
    // matter.
    if (drawn.at(-1) !== words) drawn.push(words);
    return <button onClick={() => void copy('網址')}>{words}</button>;
  }
  // In development, `StrictMode` runs the effects, cleans them up and runs them again, so the
  // button must still mark a copy after such a cleanup.
  const { getByRole } = await render(
    <StrictMode>
      <PlatformContext value={{ clipboard }}>
        <Button />
      </PlatformContext>
    </StrictMode>,
  );
  await getByRole('button').click();
  // On a slow computer, the text may have changed back before it can be checked, so all texts are recorded.
  await expect.poll(() => drawn).toEqual(['複製', '已複製', '複製']);
  expect(written).toEqual(['網址']);
});

test('an action of a list that fails after the person has left the list is reported with the name of its row', async () => {
  const told: unknown[] = [];
  // `onLostWords` gives back the function that ends the listening, which then runs when the test
  // is over.
  onTestFinished(pageUnsavedWork.onLostWords((...words) => void told.push(words)));
  const { result, unmount } = await renderHook(
    () => useRowActs<{ id: number; name: string }>(['list'], ({ name }) => name),
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
      ),
    },
  );
  // Keeps the action pending so that the list can be unmounted before it fails.
  const answer = Promise.withResolvers<void>();
  const removal = result.current.acts.run({ id: 1, name: '王小明' }, () => answer.promise, '移除失敗');
  await unmount();
  answer.reject(new Error('refused'));
  // `run` catches the failure and answers false, so this does not throw.
  await removal;
  // The first text is empty because no typed words were lost; the second names the row and the
  // failed action.
  expect(told).toEqual([['', '「王小明」移除失敗']]);
});
