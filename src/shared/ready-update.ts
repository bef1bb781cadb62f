import { isRecord } from './is-record';

/**
 * What remains to be done when the program closes: a prepared build only has to replace the old one, while the other
 * kind must first run its installer.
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
