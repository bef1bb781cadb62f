/*
 * Draws one of a fixed set of line icons as an inline SVG. A name picks markup from a table that
 * joins the shared drawings with a few kept here, and a size picks a class from a second table.
 * Both prop types come from the keys of these tables, so a new entry is at once a legal name or
 * size.
 */
import { cn } from '@velmora/core/look/cn';
import { ICON_DRAWINGS } from '@velmora/core/look/icon-drawings';
import { shapesOf } from '@velmora/core/look/icons';

/**
 * Each class is written out in full because Tailwind finds class names by scanning the source
 * text. A name put together at run time, such as `size-` plus the number, would get no CSS.
 */
export const SIZE_CLASS = {
  '2': 'size-2',
  '3': 'size-3',
  '3.5': 'size-3.5',
  '4': 'size-4',
  '5': 'size-5',
  '6': 'size-6',
  '8': 'size-8',
  '10': 'size-10',
  '12': 'size-12',
  '16': 'size-16',
};

/**
 * Names here follow the use, not the picture: `send` is an upward arrow and `external` is one
 * person. The drawings written out here use the same 24 by 24 grid as the `viewBox` below. `stop`
 * sets its own fill and stroke, because the SVG around it has no fill.
 */
const DRAWINGS = {
  ai: ICON_DRAWINGS.ai,
  archive: ICON_DRAWINGS.archive,
  bell: ICON_DRAWINGS.bell,
  'chat-bubble': ICON_DRAWINGS['chat-bubble'],
  check: ICON_DRAWINGS.check,
  'chevron-down': ICON_DRAWINGS.chevronDown,
  'chevron-left': ICON_DRAWINGS.chevronLeft,
  'chevron-right': ICON_DRAWINGS.chevronRight,
  clock: ICON_DRAWINGS.clock,
  close: ICON_DRAWINGS.x,
  copy: ICON_DRAWINGS.copy,
  document: ICON_DRAWINGS.document,
  download: ICON_DRAWINGS.download,
  emoji: ICON_DRAWINGS.emoji,
  external: ICON_DRAWINGS.person,
  facebook: '<circle cx="12" cy="12" r="10"/><path d="M16 7h-1.5A2.5 2.5 0 0 0 12 9.5V22M9 13h6"/>',
  filter: ICON_DRAWINGS.filter,
  globe: ICON_DRAWINGS.globe,
  instagram:
    '<rect width="18" height="18" x="3" y="3" rx="5"/><circle cx="12" cy="12" r="4"/><path d="M17 7h.01"/>',
  internal: ICON_DRAWINGS.people,
  line: '<path d="M12 3C6.5 3 2 6.6 2 11c0 4 3.8 7.4 9 8v3c6-3 11-6.5 11-11 0-4.4-4.5-8-10-8Z"/><path d="M10.5 8v6h4"/>',
  lock: ICON_DRAWINGS.lock,
  menu: ICON_DRAWINGS.menu,
  mic: ICON_DRAWINGS.mic,
  'more-vertical': ICON_DRAWINGS.moreVertical,
  'panel-right': ICON_DRAWINGS['panel-right'],
  paperclip: ICON_DRAWINGS.paperclip,
  pencil: ICON_DRAWINGS.pencil,
  plus: ICON_DRAWINGS.plus,
  refresh: ICON_DRAWINGS.refresh,
  reply: ICON_DRAWINGS.reply,
  search: ICON_DRAWINGS.search,
  send: ICON_DRAWINGS.arrowUp,
  settings: ICON_DRAWINGS.settings,
  share: ICON_DRAWINGS.share,
  speaker: ICON_DRAWINGS.speaker,
  star: ICON_DRAWINGS.star,
  stop: '<rect width="14" height="14" x="5" y="5" rx="2" fill="currentColor" stroke="none"/>',
  'task-dispatcher': ICON_DRAWINGS.dispatcher,
  thread: ICON_DRAWINGS.thread,
  'thumb-down': ICON_DRAWINGS['thumb-down'],
  'thumb-up': ICON_DRAWINGS['thumb-up'],
  unarchive: ICON_DRAWINGS.unarchive,
  workflow: ICON_DRAWINGS.workflow,
};

export type ConversationIconName = keyof typeof DRAWINGS;

export interface ConversationIconProps {
  name: ConversationIconName;
  /** The width and height, in quarters of a rem. */
  size?: keyof typeof SIZE_CLASS;
  className?: string;
}

/** A line icon of the chat apps, in the text colour. */
export function ConversationIcon({ name, size = '4', className }: ConversationIconProps) {
  // The icon is hidden from screen readers, so the control around it must carry the label.
  return (
    <svg
      aria-hidden
      data-icon={name}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('shrink-0', SIZE_CLASS[size], className)}
      // These are the program's own drawings, never text from people.
      dangerouslySetInnerHTML={{ __html: shapesOf(DRAWINGS[name]) }}
    />
  );
}
