import { crc32, deflateSync } from 'node:zlib';

/** Each number is between 0 and 255. Without an alpha, the colour is opaque. */
export type Colour = [red: number, green: number, blue: number, alpha?: number];

/** A PNG whose pixels `colourAt` gives, for x and y from 0 to 1. */
export function pngOf(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  // Each line begins with one byte that names its filter; 0 is none.
  const lineLength = 1 + width * 4;
  const pixels = Buffer.alloc(lineLength * height);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const [red, green, blue, alpha = 255] = colourAt(x / width, y / height);
      pixels.set([red, green, blue, alpha], y * lineLength + 1 + x * 4);
    }
  }
  const eightBitRgba = Buffer.from([8, 6, 0, 0, 0]);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', Buffer.concat([uint32(width), uint32(height), eightBitRgba])),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/**
 * The pictures are cached, because the example data of every new site has the same ones, and drawing them takes longer
 * than storing everything else.
 */
const drawnLandscapes = new Map<string, Buffer>();

/** Three ranges of hills under a sun. `shift` gives each picture an outline of its own. */
export function landscapePng(sky: Colour, land: Colour, shift = 0): Buffer {
  const name = JSON.stringify([sky, land, shift]);
  const picture = drawnLandscapes.get(name) ?? drawLandscape(sky, land, shift);
  drawnLandscapes.set(name, picture);
  return picture;
}

function drawLandscape(sky: Colour, land: Colour, shift: number): Buffer {
  const sunX = 0.5 + Math.sin(shift * 2) / 4;
  return pngOf(360, 270, (x, y) => {
    const fromSun = Math.hypot(((x - sunX) * 4) / 3, y - 0.26);
    let colour = mix(sky, [255, 252, 240], Math.max(y, softEdge(0.09 - fromSun)));
    for (const range of [1, 2, 3]) {
      const ridge = 0.38 + range * 0.14 + Math.sin(x * (9 - range * 2) + shift * range + range) * 0.06;
      if (y > ridge - 0.01) colour = mix(colour, mix(sky, land, range / 3), softEdge(y - ridge));
    }
    return colour;
  });
}

/** A PDF of one page with one line of ASCII text. */
export function pdfOf(line: string): Buffer {
  const drawing = `BT /F1 24 Tf 72 740 Td (${line.replace(/[\\()]/g, '\\$&')}) Tj ET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  let body = '%PDF-1.4\n';
  let index = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [at, object] of objects.entries()) {
    index += `${String(body.length).padStart(10, '0')} 00000 n \n`;
    body += `${at + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`;
  return Buffer.from(body + index + trailer, 'latin1');
}

/**
 * How much of a pixel a shape covers. `depth` is the distance from the shape's edge as a share of the picture's height.
 */
const softEdge = (depth: number) => Math.min(1, Math.max(0, 0.5 + depth * 180));

const mix = (from: Colour, to: Colour, share: number) =>
  from.map((value, at) => Math.round(value! + (to[at]! - value!) * share)) as Colour;

function chunk(type: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), named, uint32(crc32(named))]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}
