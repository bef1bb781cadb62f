import type { SwitchMotion } from './page-switch-motion';

/** Loads the animation at the same time as the first app. Until it has loaded, the next app appears without one. */
export function createLateSwitchMotion(): SwitchMotion {
  let motion: SwitchMotion | null = null;
  import('./page-switch-motion').then(
    ({ createPageSwitchMotion }) => (motion = createPageSwitchMotion()),
    (error: unknown) => console.warn('The animation between two apps did not load.', error),
  );
  const play = (step: keyof SwitchMotion) => (element: HTMLElement, done: () => void) =>
    motion ? motion[step](element, done) : queueMicrotask(done);
  return { leave: play('leave'), enter: play('enter') };
}
