import type { EditFileVersion } from './edit-file';
import type { EditorData } from './layer';

export const MOST_STEPS = 50;

export interface Steps {
  /** The oldest step comes first. */
  steps: readonly EditorData[];
  /** The index of the shown step. -1 before the first one. */
  at: number;
}

/**
 * Adds a step after the current one. A canvas is never changed in place, so steps share the parts that did not change.
 */
export function withStep({ steps, at }: Steps, data: EditorData, mostSteps = MOST_STEPS): Steps {
  const kept = [...steps.slice(0, at + 1), data].slice(-mostSteps);
  return { steps: kept, at: kept.length - 1 };
}

/** The versions of the design, the newest first, and the version from which the undo steps began. */
export interface StepsBase {
  versions: readonly EditFileVersion[];
  baseVersionId: string | null;
  /** Whether the first step is that version unchanged, and not an edit of it. */
  baseIsFirstStep: boolean;
}

/** The version that undo opens at the first step. */
export function versionBeforeSteps({
  versions,
  baseVersionId,
  baseIsFirstStep,
}: StepsBase): EditFileVersion | null {
  const base = placeOf(versions, baseVersionId);
  return base === -1 ? null : (versions[baseIsFirstStep ? base + 1 : base] ?? null);
}

/** The version that redo opens at the last step. None after an edit. */
export function versionAfterSteps(
  stepCount: number,
  { versions, baseVersionId, baseIsFirstStep }: StepsBase,
): EditFileVersion | null {
  const base = placeOf(versions, baseVersionId);
  return stepCount <= 1 && baseIsFirstStep && base > 0 ? versions[base - 1]! : null;
}

export function canStepBack(at: number, base: StepsBase): boolean {
  return at > 0 || versionBeforeSteps(base) !== null;
}

export function canStepForward(at: number, stepCount: number, base: StepsBase): boolean {
  return at < stepCount - 1 || versionAfterSteps(stepCount, base) !== null;
}

function placeOf(versions: readonly EditFileVersion[], id: string | null): number {
  return id === null ? -1 : versions.findIndex((version) => version.id === id);
}
