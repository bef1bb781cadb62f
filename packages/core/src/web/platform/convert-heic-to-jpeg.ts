import { createHeicConversion } from './heic-conversion';

/** The page's one queue of HEIC photos. */
export const { convertHeicToJpeg } = createHeicConversion({
  async loadDecoder() {
    // The build that makes no code from text: the pages' policy forbids it.
    const { heicTo } = await import('heic-to/csp');
    return (blob, quality) => heicTo({ blob, type: 'image/jpeg', quality });
  },
});
