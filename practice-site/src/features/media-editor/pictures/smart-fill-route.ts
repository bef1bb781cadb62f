/*
 * Fills the painted part of a picture and stores the result as a temporary PNG. The picture and
 * its mask are read into pixels and must have the same size; each pixel is then copied, or
 * replaced where the mask is painted.
 */
import { smartFillEndpoint } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { serve } from '../../../kit/serve';
import { type Colour, pngOf } from '../../asset/sample-files';
import { drawnColours } from './drawn-picture';
import { type Pixels, readPng } from './read-png';

/** Changes the painted part of a picture and no other pixel. */
export const smartFillRoute = serve(smartFillEndpoint, async ({ person, body }, site) => {
  const [picture, mask] = [body.image, body.mask].map((text) => readPng(Buffer.from(text, 'base64')));
  if (!picture || !mask || mask.width !== picture.width || mask.height !== picture.height) {
    return { success: false, message: '讀不懂這張圖片。' };
  }
  await site.pause(2500);
  const { fileId } = site.services.assets.make({
    ownerId: person.id,
    name: '智慧填補.png',
    content: filled(picture, mask, body.prompt),
    prompt: body.prompt ?? null,
    source: 'ai',
    isPermanent: false,
  });
  return {
    success: true,
    image: site.files.bytes(fileId)!.toString('base64'),
    asset_url: site.files.urlOf(fileId),
  };
});

function filled(picture: Pixels, mask: Pixels, prompt: string | undefined): Buffer {
  const { width, height, colourAt } = picture;
  const isPainted = (x: number, y: number) => {
    const [red, , , alpha = 255] = mask.colourAt(x, y);
    // The product must be above half of full strength. Opaque red of 128 gives 32640 against 32385
    // and is painted; 127 is not.
    return red * alpha > 127 * 255;
  };
  const drawn = prompt === undefined ? null : drawnColours(prompt, width, height);
  // Holds the last unpainted colour that was asked for, so the result depends on the order of the
  // calls. It is white until there is one.
  let beside: Colour = [255, 255, 255];

  return pngOf(width, height, (left, top) => {
    // Both come as fractions of the size. Rounding is needed because 0.29 * 100 gives
    // 28.999999999999996, which must be pixel 29.
    const [x, y] = [Math.round(left * width), Math.round(top * height)];
    if (isPainted(x, y)) return drawn ? drawn(x, y) : beside;
    // Without a prompt, the colour on the left of the painted part runs over it.
    return (beside = colourAt(x, y));
  });
}
