import 'material-icons/iconfont/filled.css';

// The font's own rule sets a size outside of every cascade layer, so ours must be `!important`.
const SIZE_CLASS = { 18: 'size-4.5 text-[18px]!', 20: 'size-5 text-[20px]!', 24: 'size-6 text-[24px]!' };

/** One glyph of the icon font, which the browser loads when it is first needed. */
export function ReactionIcon({ name, size }: { name: string; size: keyof typeof SIZE_CLASS }) {
  // As generated content, the name is neither copied with a message nor found by the Find Bar. The element has a fixed
  // size, so that nothing moves when the font has loaded.
  return (
    <span
      aria-hidden
      data-glyph={name}
      className={`material-icons overflow-hidden before:content-[attr(data-glyph)] ${SIZE_CLASS[size]}`}
    />
  );
}
