/** Measures a word in the font that it is sent, which makes the browser open that font. */
addEventListener('message', ({ data: font }: MessageEvent<string>) => {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = font;
  context.measureText('字');
  close();
});
