/** Adds a file with a name to a form. For a `Blob` without one, the form would send the name "blob". */
export function appendNamedFile(
  form: FormData,
  field: string,
  file: Blob & { name?: string },
  name = file.name,
): void {
  if (name === undefined) form.append(field, file);
  else form.append(field, file, name);
}
