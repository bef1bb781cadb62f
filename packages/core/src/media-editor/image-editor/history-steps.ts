import type { EditFileVersion } from './edit-file';
import type { EditorData } from './layer';

export const MOST_STEPS = 50;

export interface Steps {
  /** The oldest first. */
  steps: readonly EditorData[];
  /** The step that the editor shows. -1 before the first canvas. */
  at: number;
}

/** A canvas is never changed in place, so the steps share with one another whatever did not change between them. */
export function withStep({ steps, at }: Steps, data: EditorData, mostSteps = MOST_STEPS): Steps {
  const kept = [...steps.slice(0, at + 1), data].slice(-mostSteps);
  return { steps: kept, at: kept.length - 1 };
}

/** Where the steps began, and the versions among which they stand, the newest first. */
export interface StepsBase {
  versions: readonly EditFileVersion[];
  baseVersionId: string | null;
  /** The first step is that version as the site keeps it, and not an edit over it. */
  baseIsFirstStep: boolean;
}

/** Where a step back from the first step leads. */
export function versionUnderTheSteps({
  versions,
  baseVersionId,
  baseIsFirstStep,
}: StepsBase): EditFileVersion | null {
  const base = placeOf(versions, baseVersionId);
  return base === -1 ? null : (versions[baseIsFirstStep ? base + 1 : base] ?? null);
}

/** Where a step forward from the last step leads. After an edit there is nothing ahead. */
export function versionAheadOfTheSteps(
  stepCount: number,
  { versions, baseVersionId, baseIsFirstStep }: StepsBase,
): EditFileVersion | null {
  const base = placeOf(versions, baseVersionId);
  return stepCount <= 1 && baseIsFirstStep && base > 0 ? versions[base - 1]! : null;
}

export function canStepBack(at: number, base: StepsBase): boolean {
  return at > 0 || versionUnderTheSteps(base) !== null;
}

export function canStepForward(at: number, stepCount: number, base: StepsBase): boolean {
  return at < stepCount - 1 || versionAheadOfTheSteps(stepCount, base) !== null;
}

function placeOf(versions: readonly EditFileVersion[], id: string | null): number {
  return id === null ? -1 : versions.findIndex((version) => version.id === id);
}
