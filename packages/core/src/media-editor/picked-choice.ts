import type { MediaChoice } from './theme/theme-options';

/**
 * The option that a select shows for a stored value, which the current model may not offer: that of `value`, else that
 * of `fallback`, else the first one.
 */
export function pickedChoice<Choice extends MediaChoice>(
  choices: readonly Choice[],
  value: string | null | undefined,
  fallback?: string,
): Choice | null {
  const choiceOf = (wanted: string | null | undefined) => choices.find((choice) => choice.value === wanted);
  return choiceOf(value) ?? choiceOf(fallback) ?? choices[0] ?? null;
}
