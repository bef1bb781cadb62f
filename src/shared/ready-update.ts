import { isRecord } from './is-record';

/**
 * How a new build is installed: either it is already prepared and replaces the program when that ends, or its
 * installer runs then.
 */
export const UPDATE_WAYS = ['prepared', 'install-at-close'] as const;

export type UpdateWay = (typeof UPDATE_WAYS)[number];

/** A new build that is ready to be installed. */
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
