import { useLayoutEffect } from 'react';
import { expect } from 'vitest';
import { openApp, type OpenAppOptions } from './open-app';

/** Runs a hook inside the shell, in the place of an app. `result.current` is its latest return value. */
export async function openHook<Value>(useValue: () => Value, options: Omit<OpenAppOptions, 'app'> = {}) {
  const result = {} as { current: Value };
  const keep = (value: Value) => void (result.current = value);
  function HookHost() {
    const value = useValue();
    useLayoutEffect(() => keep(value));
    return null;
  }
  const opened = await openApp({ ...options, app: HookHost });
  await expect.poll(() => 'current' in result).toBe(true);
  return { ...opened, result };
}
