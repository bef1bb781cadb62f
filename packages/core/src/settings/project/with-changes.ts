/**
 * The list after an edit that was made on an older state of it: only the `changed` entries are taken from `edited`, so
 * that nothing which somebody else gave or took away since is undone. Without `changed`, the whole of `edited` counts.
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
