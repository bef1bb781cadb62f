/** Makes a Mac's icon of a PNG of 512 pixels. The file is a list of pictures, each behind a tag for its size. */
export function icnsOf(png) {
  const tagged = (tag, content) => {
    const head = Buffer.alloc(8);
    head.write(tag, 'latin1');
    head.writeUInt32BE(head.length + content.length, 4);
    return Buffer.concat([head, content]);
  };
  return tagged('icns', tagged('ic09', png));
}
