/** Keeps the browser's past entries and every password manager away from a box, as attributes of the page. */
export const NO_PASSWORD_MANAGER = {
  autocomplete: 'off',
  'data-1p-ignore': 'true',
  'data-bwignore': 'true',
  'data-lpignore': 'true',
  'data-protonpass-ignore': 'true',
  'data-form-type': 'other',
} as const;

const { autocomplete, ...marks } = NO_PASSWORD_MANAGER;

/** The same marks as properties, for boxes that hold a name and no sign-in. */
export const NO_PASSWORD_MANAGER_PROPS = { autoComplete: autocomplete, ...marks } as const;
