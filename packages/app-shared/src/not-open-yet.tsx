import type { ComponentType } from 'react';

/** Stands in an app's place until the app can be opened. */
export function notOpenYetApp(name: string): ComponentType {
  return function NotOpenYet() {
    return (
      <main className="flex h-full flex-col items-center justify-center gap-2 p-6 text-center">
        <h1 className="text-xl font-semibold">{name}</h1>
        <p className="text-muted">尚未開放</p>
      </main>
    );
  };
}
