/*
 * Tests the finder against a small imitation of a list that draws its far rows only when they are
 * scrolled to.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createFinder } from './finder';

test('text in rows that a list has not drawn yet is found, scrolled to and marked when the rows are drawn', async () => {
  document.body.innerHTML = `
    <div id="box" style="height: 300px; overflow: auto">
      <p>近的卡片</p>
      <div style="height: 3000px"></div>
      <div id="far" style="height: 40px"><p>遠的卡片</p></div>
    </div>`;
  const far = document.getElementById('far')!;
  far.setAttribute('hidden', 'until-found');
  const heard: string[] = [];
  far.addEventListener('beforematch', () => heard.push('beforematch'));
  // Plays the list: scrolling replaces the undrawn row with a drawn one. Later scroll events find
  // the old row detached and do nothing.
  document.getElementById('box')!.addEventListener('scroll', () => {
    if (far.isConnected) far.outerHTML = '<article style="height: 40px">遠的卡片</article>';
  });
  const finder = createFinder();
  onTestFinished(() => {
    finder.stopFind();
    document.body.innerHTML = '';
  });

  expect(finder.find('卡片', { forward: true, fresh: true })).toEqual({ active: 1, matches: 2 });
  expect(finder.find('卡片', { forward: true, fresh: false })).toEqual({ active: 2, matches: 2 });
  const marked = () => [...(CSS.highlights.get('velmora-found-active') ?? [])] as Range[];
  // Polls because the finder searches again only some frames after it has scrolled.
  await expect.poll(() => marked()[0]?.startContainer.parentElement?.tagName).toBe('ARTICLE');
  // The new row is not hidden, so marking it sends no second event.
  expect(heard).toEqual(['beforematch']);
  // The box is 300px high, so the match must have been scrolled up into it.
  expect(marked()[0]!.getBoundingClientRect().top).toBeLessThan(300);
});
