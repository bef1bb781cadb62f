import { minidenticon } from 'minidenticons';

const BACKGROUND = '#364153';

/** The SVG markup of the face that a name gives. The name itself never enters the markup. */
export function generatedFaceOf(name: string, size: number): string {
  // The ground is drawn, since the page's security policy forbids styles within markup.
  const ground = `<rect x="-1.5" y="-1.5" width="8" height="8" fill="${BACKGROUND}"/>`;
  return minidenticon(name || '?', 70, 72)
    .replace('<svg', `<svg width="${size}" height="${size}" aria-hidden="true"`)
    .replace(/(<svg[^>]*>)/, `$1${ground}`);
}
