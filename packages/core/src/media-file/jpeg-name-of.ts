/** The name of a picture after it was converted to JPEG. */
export function jpegNameOf(name: string): string {
  const stem = name.replace(/\.[^.]*$/, '');
  return `${stem || 'image'}.jpg`;
}
