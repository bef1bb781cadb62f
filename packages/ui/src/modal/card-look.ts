/** The styles that dialogs share, including the yes/no dialog. */

/** The layer starts below the title bar, so that the window can still be moved and closed. */
export const LAYER_CLASS = 'fixed inset-x-0 top-title-bar bottom-0 z-50';

export const BACKDROP_CLASS = 'bg-black/40 transition-opacity duration-180 starting:opacity-0';

export const CARD_CLASS =
  'flex flex-col rounded-lg border border-line bg-surface-2 text-sm shadow-xl outline-none transition-[opacity,translate] duration-180 ease-out starting:translate-y-2 starting:opacity-0';

export const HEADER_CLASS = 'flex shrink-0 items-center gap-3 border-b border-line px-4 py-3';

/** A title may contain a name of any length. It scrolls, so that the buttons stay visible. */
export const TITLE_CLASS = 'max-h-[40vh] min-w-0 grow overflow-y-auto text-sm font-semibold wrap-anywhere';

/** Toasts use this anchor, so that they don't cover the buttons of a dialog. */
export const FOOTER_ANCHOR_CLASS = '[anchor-name:--dialog-footer]';

export const FOOTER_CLASS = `${FOOTER_ANCHOR_CLASS} flex shrink-0 items-center justify-end gap-2 border-t border-line px-4 py-3`;
