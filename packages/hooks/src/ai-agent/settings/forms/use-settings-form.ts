/*
 * Connects a settings form to React: submitting, the question about a move, and the report of
 * unsaved changes. The callbacks read the newest `source` when they are called, while the held
 * move and the watch are created once per mounted form. A change of `savedCount` drives what
 * follows a save: the watch runs `afterSave`, and unsaved changes are reported again.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createHeldMove, heldQuestion } from '../../../permission/held-move';
import { useLatest } from '../../../shared/use-latest';
import {
  confirmSettingsMove,
  createSavedCountWatch,
  submitSettingsForm,
  type MoveRule,
  type SettingsFormSource,
} from './settings-form';

export function useSettingsForm<Payload extends object, NewPayload>(
  source: SettingsFormSource<Payload, NewPayload>,
) {
  const { savedCount } = source;
  const { changed, afterSave } = source.permission;
  const latest = useLatest(source);
  const move = useHeldMove(source.moveRule);
  const [watch] = useState(createSavedCountWatch);
  const unsaved = source.boxesUnsaved || changed;

  useUnsavedReport(unsaved, source.onDirtyChange, savedCount);
  // The first count is only remembered. Mounting with 2 does nothing, and a later 3 runs
  // `afterSave` once, even if the effect runs again for a new `afterSave`.
  useLayoutEffect(() => watch.see(savedCount, afterSave), [watch, savedCount, afterSave]);

  return {
    submit: () => submitSettingsForm(latest.read(), move),
    confirmMove: () => confirmSettingsMove(move, latest.read().send),
    cancelMove: move.cancel,
    question: move.question,
    unsaved,
  };
}

export function useHeldMove<Payload extends object>(rule?: MoveRule<Payload>) {
  // The rule of the first render is kept, so a different `rule` in a later render has no effect.
  const [move] = useState(() => createHeldMove(rule));
  return { ...move, question: useStore(move.store, heldQuestion) };
}

/**
 * Reports whether the form has unsaved changes, and reports false when it closes. Also reports after each save, because
 * the panel resets the value for the navigation after a first save.
 */
export function useUnsavedReport(
  unsaved: boolean,
  onDirtyChange: (unsaved: boolean) => void,
  savedCount = 0,
): void {
  const report = useLatest(onDirtyChange);
  useEffect(() => {
    if (!unsaved) return;
    report.read()(true);
    return () => report.read()(false);
  }, [report, unsaved, savedCount]);
}
