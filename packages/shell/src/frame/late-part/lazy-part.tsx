import type { ComponentType } from 'react';
import { NotLoaded } from '../../screens/not-loaded';
import { useLateArea } from './use-late-part';

/**
 * A component whose code loads when it is first drawn. With React's `lazy`, a failed load would take the whole app
 * off the screen, and an unsaved form with it. This says so in its own place.
 */
export function lazyPart<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  const loadPart = async () => ({ Part: await load() });

  return function LazyPart(props) {
    const late = useLateArea(loadPart, true);
    return late === 'failed' ? <NotLoaded /> : late && <late.Part {...props} />;
  };
}
