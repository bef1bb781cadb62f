/** Measures a character in the font that it receives, which makes the browser load that font. */
addEventListener('message', ({ data: font }: MessageEvent<string>) => {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = font;
  context.measureText('字');
  close();
});
