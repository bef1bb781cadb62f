/*
 * Renders the hook in a browser with a recorder in place of the kept views, and checks which calls
 * each change of ids causes. Every character of the rendered string is one view id, so 'ab' stands
 * for two views.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useKeptViewsOnScreen } from './use-kept-views-on-screen';

test('reports which views are on the screen, and which of them have just been opened', async () => {
  const told: string[] = [];
  const idsOf = (names: { viewId: string }[]) => names.map(({ viewId }) => viewId).join('');
  const screens = {
    onScreen(names: { viewId: string }[]) {
      told.push(`shows ${idsOf(names)}`);
      return () => void told.push(`hides ${idsOf(names)}`);
    },
    opened: (_: string, viewId: string) => void told.push(`opens ${viewId}`),
    rereadEnded: (names: { viewId: string }[]) => void told.push(`reread ${idsOf(names)}`),
  };
  const { result, rerender, unmount } = await renderHook(
    (ids?: string) => useKeptViewsOnScreen(screens, 'board', [...(ids ?? '')]),
    { initialProps: '' },
  );
  // Taken from the first render, when no view was shown. Later steps call this same function and
  // must still get the current ids.
  const rereadEnded = result.current;
  const toldBy = async (act: () => unknown) => {
    told.length = 0;
    await act();
    return [...told];
  };

  expect(await toldBy(rereadEnded)).toEqual([]);
  expect(await toldBy(() => rerender('ab'))).toEqual(['shows ab', 'opens a', 'opens b']);
  expect(await toldBy(() => rerender('ab'))).toEqual([]);
  // A new order alone also ends the old report, but only c was absent from the last one.
  expect(await toldBy(() => rerender('bac'))).toEqual(['hides ab', 'shows bac', 'opens c']);
  expect(await toldBy(rereadEnded)).toEqual(['reread bac']);
  expect(await toldBy(() => rerender('b'))).toEqual(['hides bac', 'shows b']);
  // The step before reported only b, so a counts as opened again.
  expect(await toldBy(() => rerender('ba'))).toEqual(['hides b', 'shows ba', 'opens a']);
  expect(await toldBy(unmount)).toEqual(['hides ba']);
  expect(result.current).toBe(rereadEnded);
});
