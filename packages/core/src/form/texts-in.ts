/** All texts that a form holds, for somebody who copies them into another place. */
export function textsIn(fields: unknown): string {
  const texts: string[] = [];
  const collect = (value: unknown): void => {
    if (typeof value === 'string' && value.trim() !== '') texts.push(value);
    else if (value !== null && typeof value === 'object') Object.values(value).forEach(collect);
  };
  collect(fields);
  return texts.join('\n');
}
