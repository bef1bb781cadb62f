/** The name of a picture that is saved again as a JPEG. */
export function jpegNameOf(name: string): string {
  const stem = name.replace(/\.[^.]*$/, '');
  return `${stem || 'image'}.jpg`;
}
