import { lazyAppOf } from '@velmora/shell/frame/lazy-app-of';
import { type ComponentType, Suspense, useState } from 'react';

/** A panel whose code loads when its tab first opens. After a failed load, the next opening tries again. */
export function lazyPanel(load: () => Promise<ComponentType>): ComponentType {
  const entry = { title: '', load: async () => ({ default: await load() }) };

  return function LazyPanel() {
    const [{ App: Panel }] = useState(() => lazyAppOf(entry));
    return (
      <Suspense>
        <Panel />
      </Suspense>
    );
  };
}
