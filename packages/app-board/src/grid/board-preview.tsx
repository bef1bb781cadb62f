/*
 * Turns a row's body document into static markup. previewBlocksOf reduces the document to a tree
 * of blocks, using the picture source from usePictureSource, and drawChildren hands each block to
 * BlockView, which picks a drawer from DRAWERS by the block's kind. Drawers of lists, list items
 * and quotes call drawChildren again, so nesting ends at blocks without children. Load events do
 * not bubble, so one capturing handler on the wrapper passes those of the pictures to
 * keepPictureSize.
 */
import { previewBlocksOf, type PreviewBlock } from '@velmora/core/board/preview/preview-blocks';
import { cn } from '@velmora/core/look/cn';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';
import { memo, useMemo, type ReactNode } from 'react';
import { keepPictureSize, usePictureSource } from './preview-pictures';

interface BoardPreviewProps {
  content?: BodyDoc | null;
  className?: string;
}

/** The start of a row's body, as a read-only preview. */
export const BoardPreview = memo(function BoardPreview({ content = null, className }: BoardPreviewProps) {
  const pictureSource = usePictureSource(content);
  // The blocks are built again for another document or picture source, but not if just className
  // changes.
  const blocks = useMemo(() => previewBlocksOf(content, pictureSource), [content, pictureSource]);
  return (
    <div
      // Lines in a right-to-left language are aligned to the left too.
      className={cn('space-y-1 text-left wrap-anywhere', className)}
      onLoadCapture={({ target }) => keepPictureSize(content, target)}
    >
      {drawChildren(blocks)}
    </div>
  );
});

/**
 * Recurses through BlockView and DRAWERS. DRAWERS is a constant declared further down, which works
 * because this first runs during a render, after the module has loaded.
 */
const drawChildren = (blocks: readonly PreviewBlock[]): ReactNode =>
  // The blocks of a body have no ids, and none of them has a state.
  blocks.map((block, place) => <BlockView key={place} block={block} />);

const LINE_CLASS = 'text-sm/5';

const HEADING_CLASSES = { 1: 'text-base font-bold', 2: 'text-sm font-bold', 3: 'text-sm font-semibold' };

function BlockView({ block }: { block: PreviewBlock }): ReactNode {
  // The block's own kind picks the drawer, so the two fit, but TypeScript cannot link them across
  // the union without the cast.
  const draw = DRAWERS[block.kind] as (block: PreviewBlock) => ReactNode;
  return draw(block);
}

/**
 * Requires a drawer for each kind, so a new kind of block does not compile until it has one.
 */
type Drawers = { [Kind in PreviewBlock['kind']]: (block: PreviewBlock & { kind: Kind }) => ReactNode };

const DRAWERS: Drawers = {
  paragraph: ({ text }) => (
    <p dir="auto" className={LINE_CLASS}>
      {text}
    </p>
  ),
  text: ({ text }) => (
    <p dir="auto" className={LINE_CLASS}>
      {text}
    </p>
  ),
  // A heading is shown as a paragraph, because screen readers would otherwise mix the headings of the body with those
  // of the page.
  heading: ({ level, text }) => (
    <p dir="auto" className={HEADING_CLASSES[level]}>
      {text}
    </p>
  ),
  bulletList: ({ children }) => <ul className="list-disc pl-4 text-sm/5">{drawChildren(children)}</ul>,
  orderedList: ({ children }) => <ol className="list-decimal pl-4 text-sm/5">{drawChildren(children)}</ol>,
  listItem: ({ children }) => <li>{drawChildren(children)}</li>,
  taskList: ({ children }) => <ul className="space-y-0.5">{drawChildren(children)}</ul>,
  taskItem: ({ checked, text }) => (
    <li className="flex gap-1.5 text-sm/5">
      <span
        data-checked={checked}
        className={cn(
          'mt-1 inline-flex size-3 shrink-0 items-center justify-center rounded-sm border text-[0.5rem]',
          checked ? 'border-gray-500 bg-gray-500 text-surface-2' : 'border-edge',
        )}
      >
        {checked && <Icon name="check" />}
      </span>
      <span dir="auto" className={cn('min-w-0', checked && 'text-muted line-through')}>
        {text}
      </span>
    </li>
  ),
  blockquote: ({ children }) => (
    <blockquote className="border-l-2 border-edge pl-2 text-sm/5">{drawChildren(children)}</blockquote>
  ),
  // Long lines are cut at the edge, neither wrapped nor scrolled.
  codeBlock: ({ text }) => (
    <pre className="overflow-hidden rounded-md bg-surface-press px-2 py-1 font-mono text-xs">{text}</pre>
  ),
  // The empty alt makes screen readers skip the picture. A tall one is cropped at the height
  // limit, not squeezed.
  image: ({ src, width, height }) => (
    <img
      {...{ src, width, height }}
      alt=""
      loading="lazy"
      className="max-h-40 w-full rounded-md object-cover"
    />
  ),
  horizontalRule: () => <hr className="border-line" />,
  // Looks like a link but is plain text, so it cannot be opened from the preview.
  bookmark: ({ label }) => (
    <p className="truncate text-xs text-primary-ink underline">{toVisibleText(label)}</p>
  ),
  file: ({ name }) => <p className="truncate text-xs text-muted">{toVisibleText(name)}</p>,
};
