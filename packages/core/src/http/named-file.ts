/**
 * Puts a file into a form under a name of its own. Without one, a form sends "blob" as the name of anything
 * that is no browser file.
 */
export function appendNamedFile(
  form: FormData,
  field: string,
  file: Blob & { name?: string },
  name = file.name,
): void {
  if (name === undefined) form.append(field, file);
  else form.append(field, file, name);
}
