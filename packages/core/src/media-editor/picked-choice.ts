import type { MediaChoice } from './theme/theme-options';

/**
 * What a select shows for a held value, which the present model may not offer: the choice of `value`, else that of
 * `fallback`, else the first.
 */
export function pickedChoice<Choice extends MediaChoice>(
  choices: readonly Choice[],
  value: string | null | undefined,
  fallback?: string,
): Choice | null {
  const choiceOf = (wanted: string | null | undefined) => choices.find((choice) => choice.value === wanted);
  return choiceOf(value) ?? choiceOf(fallback) ?? choices[0] ?? null;
}
