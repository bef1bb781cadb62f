import { trimLikeTheServer } from '../../custom-table/trim-like-the-server';

export const VARIABLE_NAME_MAX_LENGTH = 50;
/** Counted in characters, so an emoji counts once. */
export const VARIABLE_VALUE_MAX_LENGTH = 1000;

/** The names that can be used in an expression. */
export const VARIABLE_NAME_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/;
/** JavaScript objects cannot store a value under this name. */
export const VARIABLE_REFUSED_NAMES: readonly string[] = ['__proto__'];

const NAME_IN_EXAMPLE = 'baseUrl';

export function nameIsAllowed(name: string): boolean {
  const trimmed = trimLikeTheServer(name);
  return (
    trimmed.length <= VARIABLE_NAME_MAX_LENGTH &&
    VARIABLE_NAME_PATTERN.test(trimmed) &&
    !VARIABLE_REFUSED_NAMES.includes(trimmed)
  );
}

export function valueIsTooLong(value: string): boolean {
  const trimmed = trimLikeTheServer(value);
  // A character has at most two code units, so a very long text need not be counted.
  return trimmed.length > 2 * VARIABLE_VALUE_MAX_LENGTH || [...trimmed].length > VARIABLE_VALUE_MAX_LENGTH;
}

/** The expression with which a workflow reads the variable. */
export function variableExpressionOf(name: string): string {
  return `{{ $vars.${trimLikeTheServer(name) || NAME_IN_EXAMPLE} }}`;
}
