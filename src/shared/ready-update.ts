import { isRecord } from './is-record';

/**
 * How a new build takes the program's place: it waits prepared and is switched in when the program ends, or its
 * installer runs then.
 */
export const UPDATE_WAYS = ['prepared', 'install-at-close'] as const;

export type UpdateWay = (typeof UPDATE_WAYS)[number];

/** A new build that is ready to take the program's place. */
export interface ReadyUpdate {
  readonly version: string;
  readonly way: UpdateWay;
}

export function isReadyUpdate(value: unknown): value is ReadyUpdate {
  return (
    isRecord(value) &&
    typeof value.version === 'string' &&
    (UPDATE_WAYS as readonly unknown[]).includes(value.way)
  );
}
