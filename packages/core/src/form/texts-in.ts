/** All texts in the values of a form, so that a person can copy them elsewhere. */
export function textsIn(fields: unknown): string {
  const texts: string[] = [];
  const collect = (value: unknown): void => {
    if (typeof value === 'string' && value.trim() !== '') texts.push(value);
    else if (value !== null && typeof value === 'object') Object.values(value).forEach(collect);
  };
  collect(fields);
  return texts.join('\n');
}
