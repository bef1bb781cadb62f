/** The texts of a form that differ from those `before`, so that a person can copy what they have typed elsewhere. */
export function changedTexts(form: unknown, before: unknown): string {
  const texts: string[] = [];
  const collect = (value: unknown, old: unknown): void => {
    if (typeof value === 'string' && value !== old && value.trim() !== '') texts.push(value);
    if (value === null || typeof value !== 'object') return;
    for (const [name, part] of Object.entries(value))
      collect(part, (old as Record<string, unknown> | null)?.[name]);
  };
  collect(form, before);
  return texts.join('\n');
}
