import { createHeicConversion } from './heic-conversion';

/** All HEIC photos of the page are converted by this function, one after the other. */
export const { convertHeicToJpeg } = createHeicConversion({
  async loadDecoder() {
    // This build does not use `eval`, which the security policy forbids.
    const { heicTo } = await import('heic-to/csp');
    return (blob, quality) => heicTo({ blob, type: 'image/jpeg', quality });
  },
});
