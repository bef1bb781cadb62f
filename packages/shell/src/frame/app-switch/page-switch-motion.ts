import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';

/** Animates the change from one app to the next. Each function calls `done` when its last animation has ended. */
export interface SwitchMotion {
  leave(element: HTMLElement, done: () => void): void;
  enter(element: HTMLElement, done: () => void): void;
}

const EASE_IN = 'cubic-bezier(0.55, 0.085, 0.68, 0.53)';
const EASE_OUT = 'cubic-bezier(0.25, 0.46, 0.45, 0.94)';
const EASE_IN_OUT = 'cubic-bezier(0.455, 0.03, 0.515, 0.955)';

export function createPageSwitchMotion(): SwitchMotion {
  /** The width of the sidebar of the app that left, kept until the next app enters. */
  let lastSidebarWidth: string | null = null;

  return {
    leave(root, done) {
      const { sidebar, main } = partsOf(root);
      lastSidebarWidth = sidebar && openWidthOf(sidebar);
      if (!sidebar || !main) {
        playLeave([[root, { opacity: 0, scale: 0.98 }, { duration: 260 }]], done);
        return;
      }
      root.style.overflow = 'hidden';
      playLeave(
        [
          [main, { opacity: 0, translate: '0 8px' }, { duration: 300 }],
          [sidebar, { opacity: 0, filter: 'blur(8px)' }, { duration: 280, delay: 40 }],
        ],
        done,
      );
    },

    enter(root, done) {
      const { sidebar, main } = partsOf(root);
      const widthBefore = lastSidebarWidth;
      lastSidebarWidth = null;
      if (!sidebar || !main) {
        playEnter([[root, { opacity: 0, scale: 0.98 }, { duration: 260 }]], done);
        return;
      }
      const motions: Motion[] = [
        [sidebar, { opacity: 0, filter: 'blur(10px)' }, { duration: 300 }],
        [main, { opacity: 0, translate: '0 8px' }, { duration: 300, delay: 60 }],
      ];
      const width = openWidthOf(sidebar);
      if (widthBefore && width && widthBefore !== width) {
        motions.push([sidebar, { width: widthBefore }, { duration: 340, easing: EASE_IN_OUT }]);
      }
      root.style.overflow = 'hidden';
      playEnter(motions, () => {
        root.style.overflow = '';
        done();
      });
    },
  };
}

/** `away` is the element's style while it is not visible: at the end of a leave and at the beginning of an enter. */
type Motion = [element: HTMLElement, away: Keyframe, timing: KeyframeAnimationOptions];

/** The elements stay invisible after the animation, until they are removed with their app. */
function playLeave(motions: Motion[], done: () => void): void {
  const animations = motions.map(([element, away, timing]) =>
    element.animate([away], { easing: EASE_IN, fill: 'forwards', ...timing }),
  );
  awaitEnd(animations, done);
}

/** The elements keep no style of the animation after it has ended. */
function playEnter(motions: Motion[], done: () => void): void {
  const animations = motions.map(([element, away, timing]) =>
    element.animate([{ ...away, offset: 0 }], { easing: EASE_OUT, fill: 'backwards', ...timing }),
  );
  awaitEnd(animations, done);
}

function awaitEnd(animations: Animation[], done: () => void): void {
  // A hidden page draws no frames, so its animations would never end.
  if (prefersReducedMotion() || document.hidden) for (const animation of animations) animation.finish();
  void Promise.allSettled(animations.map(({ finished }) => finished)).then(done);
}

function partsOf(root: HTMLElement) {
  return { sidebar: root.querySelector('aside'), main: root.querySelector('main') };
}

/** Returns null for a collapsed sidebar. */
function openWidthOf(sidebar: HTMLElement): string | null {
  if (sidebar.classList.contains('md:hidden')) return null;
  return getComputedStyle(sidebar).getPropertyValue('--sidebar-width').trim() || null;
}
