import { type Context, useContext } from 'react';

/**
 * For a context that always has a value in the program. It throws if a component is drawn outside of it, which is a
 * programming error.
 */
export function useRequiredContext<Value>(context: Context<Value | null>, name: string): Value {
  const value = useContext(context);
  if (value === null) throw new Error(`This must be drawn inside a ${name}.`);
  return value;
}
