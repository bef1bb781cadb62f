/**
 * Applies an edit that was based on an older version of the list. Only the `changed` entries are taken from `edited`,
 * so that changes of others are kept. Without `changed`, returns `edited`.
 */
export const withChanges = <Entry>(
  current: readonly Entry[],
  edited: readonly Entry[],
  changed?: readonly Entry[],
): Entry[] =>
  changed
    ? [
        ...current.filter((entry) => !changed.includes(entry)),
        ...edited.filter((entry) => changed.includes(entry)),
      ]
    : [...edited];
