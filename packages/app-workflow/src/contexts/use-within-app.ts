/*
 * Reads a context whose null default means that no provider is above.
 */
import { useContext, type Context } from 'react';

export function useWithinApp<Value>(context: Context<Value | null>): Value {
  const value = useContext(context);
  if (value === null) throw new Error('This is only drawn inside the workflow app.');
  return value;
}
