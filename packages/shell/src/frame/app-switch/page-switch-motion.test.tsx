/*
 * Plays a leave and then an enter with one motion object on real elements, because the sidebar
 * width that `leave` remembers decides whether `enter` also animates the width. Each case draws
 * the old app, lets it fade, removes it and draws the new one.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { createPageSwitchMotion } from './page-switch-motion';
import { withMotion } from '@velmora/test-kit/with-motion';

withMotion();

/**
 * With `null` there is no sidebar at all, so the motion treats the whole root as one piece.
 */
async function boxOf(width: string | null, className = '') {
  const { container, unmount } = await render(
    <div>
      {width && (
        <aside className={className} ref={(aside) => aside?.style.setProperty('--sidebar-width', width)} />
      )}
      <main />
    </div>,
  );
  return { root: container.firstElementChild as HTMLElement, unmount };
}

test.each([
  { name: 'a wider sidebar', before: '256px', after: '320px', className: '', grows: true },
  { name: 'an equal sidebar', before: '256px', after: '256px', className: '', grows: false },
  { name: 'a folded sidebar', before: '256px', after: '320px', className: 'md:hidden', grows: false },
  { name: 'an app that had none before', before: null, after: '320px', className: '', grows: false },
])('$name enters, and no style of the animation is left', async ({ before, after, className, grows }) => {
  const motion = createPageSwitchMotion();
  const old = await boxOf(before);
  await new Promise<void>((done) => motion.leave(old.root, done));
  // With a sidebar, the `aside` fades by itself. Without one, the root fades, and `closest('div')`
  // finds it from `main`.
  const faded = old.root
    .querySelector(before ? 'aside' : 'main')
    ?.closest<HTMLElement>(before ? 'aside' : 'div');
  // The leave has already ended here, so this also checks that the old app stays invisible until
  // it is removed.
  expect(faded && getComputedStyle(faded).opacity).toBe('0');
  await old.unmount();

  const { root } = await boxOf(after, className);
  const entered = new Promise<void>((done) => motion.enter(root, done));
  // Read before the enter ends, because finished animations are no longer listed. Only a keyframe
  // that starts from the old width has a `width`: from 256px to 320px the list is `['256px']`, and
  // for equal widths it is empty.
  const moved = root
    .getAnimations({ subtree: true })
    .flatMap(({ effect }) => (effect as KeyframeEffect).getKeyframes())
    .map(({ width }) => width)
    .filter(Boolean);
  expect(moved).toEqual(grows ? [before] : []);
  await entered;
  expect(root.getAnimations({ subtree: true })).toEqual([]);
  expect(root.style.overflow).toBe('');
});
