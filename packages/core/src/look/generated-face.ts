import { minidenticon } from 'minidenticons';

const BACKGROUND = '#364153';

/** The SVG markup of a small picture that is generated from a name. The name itself is not in the markup. */
export function generatedFaceOf(name: string, size: number): string {
  const face = minidenticon(name || '?', 70, 72);
  // The background is a shape, because the page's security policy forbids styles within markup.
  const ground = `<rect x="-1.5" y="-1.5" width="8" height="8" fill="${BACKGROUND}"/>`;
  // The library draws an element for each square. A page may show thousands of faces, so here they are one shape.
  const squares = Array.from(face.matchAll(/x="(\d)" y="(\d)"/g), ([, x, y]) => `M${x} ${y}h1v1h-1z`);
  return face
    .replace('<svg', `<svg width="${size}" height="${size}" aria-hidden="true"`)
    .replace(/>.*/, `>${ground}<path d="${squares.join('')}"/></svg>`);
}
