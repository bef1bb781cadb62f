/** Attributes that keep the browser's suggestions and all password managers away from an input. */
export const NO_PASSWORD_MANAGER = {
  autocomplete: 'off',
  'data-1p-ignore': 'true',
  'data-bwignore': 'true',
  'data-lpignore': 'true',
  'data-protonpass-ignore': 'true',
  'data-form-type': 'other',
} as const;

const { autocomplete, ...marks } = NO_PASSWORD_MANAGER;

/**
 * The same as React props. For inputs that a password manager could mistake for a part of a sign-in, such as the name of
 * a table.
 */
export const NO_PASSWORD_MANAGER_PROPS = { autoComplete: autocomplete, ...marks } as const;
