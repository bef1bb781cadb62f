import { minidenticon } from 'minidenticons';

const BACKGROUND = '#364153';

/** The SVG markup of a small picture that is generated from a name. The name itself is not in the markup. */
export function generatedFaceOf(name: string, size: number): string {
  // The background is a shape, because the page's security policy forbids styles within markup.
  const ground = `<rect x="-1.5" y="-1.5" width="8" height="8" fill="${BACKGROUND}"/>`;
  return minidenticon(name || '?', 70, 72)
    .replace('<svg', `<svg width="${size}" height="${size}" aria-hidden="true"`)
    .replace(/(<svg[^>]*>)/, `$1${ground}`);
}
