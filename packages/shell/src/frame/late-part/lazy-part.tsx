import type { ComponentType } from 'react';
import { NotLoaded } from '../../screens/not-loaded';
import { preloadPart, useLateArea } from './use-late-part';

/**
 * A component whose code is loaded when it is first drawn. With React's `lazy`, a failed load would remove the whole
 * app from the screen, including an unsaved form. This shows a message only in its own place.
 */
export function lazyPart<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> & { preload(): Promise<void> } {
  const loadPart = async () => ({ Part: await load() });

  function LazyPart(props: Props) {
    const late = useLateArea(loadPart, true);
    return late === 'failed' ? <NotLoaded /> : late && <late.Part {...props} />;
  }
  return Object.assign(LazyPart, { preload: () => preloadPart(loadPart) });
}
