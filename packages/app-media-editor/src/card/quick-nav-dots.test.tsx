/*
 * Checks in a real browser that adding cards and pressing a dot both scroll the page, and that the
 * marked dot follows. Cards draws plain sections from the image card store, so the positions can
 * be worked out from their fixed height.
 */
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useCardIds, useScrollRequest } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { QuickNavDots } from './quick-nav-dots';
import { useFollowScrollRequest } from './use-follow-scroll-request';

withMotion();

function Cards() {
  const { imageCards } = useMediaEditor().stores;
  const ids = useCardIds(imageCards);
  // The prefix must match the section ids below, or no card would be found to scroll to.
  useFollowScrollRequest(useScrollRequest(imageCards), 'workspace-');
  return (
    <>
      {ids.map((id) => (
        <section key={id} id={`workspace-${id}`} style={{ height: 500 }}>
          {id}
        </section>
      ))}
      <QuickNavDots dots={ids.map((id, index) => ({ elementId: `workspace-${id}`, name: `卡片${index}` }))} />
    </>
  );
}

test('a new card is scrolled into view, and a dot scrolls to its card', async () => {
  await page.viewport(1280, 600);
  const { stores } = await openMediaEditorPart(<Cards />);
  const { addWorkspace } = stores.imageCards.getState();
  const box = await page.getByRole('main').findElement();
  const dots = page.getByRole('navigation', { name: '快速導覽' });
  // Gives the zero-based position of the marked dot, or -1 if none is marked.
  const current = () =>
    dots
      .getByRole('button')
      .elements()
      .findIndex((dot) => dot.hasAttribute('aria-current'));
  // The store starts with one card, and the dots need at least two.
  await expect.element(dots).not.toBeInTheDocument();

  for (let made = 0; made < 4; made += 1) addWorkspace();
  // Five cards of 500 pixels make 2500, so the box is at its very end.
  await expect.poll(() => box.scrollTop + box.clientHeight).toBe(2500);
  await expect.poll(current).toBe(4);
  await expectAccessible();

  await dots.getByRole('button', { name: '前往工作台 2: 卡片1' }).click();
  // The second card starts at 500, and the scroll stops 30 pixels before it.
  await expect.poll(() => Math.round(box.scrollTop)).toBe(470);
  await expect.poll(current).toBe(1);
});
