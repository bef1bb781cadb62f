/**
 * All texts in the values of a form, so that a person can copy them elsewhere. A token is left out, because it may not
 * be shown.
 */
export function textsIn(fields: unknown): string {
  const texts: string[] = [];
  const collect = (value: unknown): void => {
    if (typeof value === 'string' && value.trim() !== '') texts.push(value);
    else if (value !== null && typeof value === 'object') {
      for (const [name, part] of Object.entries(value)) if (name !== 'token') collect(part);
    }
  };
  collect(fields);
  return texts.join('\n');
}
