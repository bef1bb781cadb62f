export const DESK_ELEMENT = 'velmora-desk';

/**
 * `all: initial` stops inherited page styles at the host. The host lets pointer events through to
 * the page, and `.over`, `.veil` and `iframe` turn them on again for what is drawn.
 */
const STYLE = `
:host { all: initial; position: fixed; inset: 0; z-index: 2147483647; pointer-events: none; }
* { box-sizing: border-box; }
.over { position: absolute; pointer-events: auto; color-scheme: light dark; color: CanvasText; background: Canvas;
  border: 1px solid color-mix(in srgb, CanvasText 25%, Canvas); border-radius: 6px;
  box-shadow: 0 6px 24px rgb(0 0 0 / 25%); font: 13px/1.5 system-ui, "Noto Sans CJK TC", sans-serif; }
.menu { padding: 4px; min-width: 200px; max-height: 90%; overflow: auto; user-select: none; }
.menu hr { margin: 4px 6px; border: 0; border-top: 1px solid color-mix(in srgb, CanvasText 20%, Canvas); }
.item { display: flex; justify-content: space-between; gap: 32px; padding: 3px 10px; border-radius: 4px; }
.item[aria-disabled=true] { opacity: .45; }
.item.at { background: Highlight; color: HighlightText; }
.key { opacity: .7; }
.veil { position: fixed; inset: 0; width: auto; height: auto; max-width: none; max-height: none; margin: 0; padding: 0;
  border: 0; pointer-events: auto; background: rgb(0 0 0 / 30%); }
.veil::backdrop { background: none; }
.box { left: 50%; top: 30%; transform: translate(-50%, -30%); width: min(440px, 90%); padding: 20px; }
.box h2 { margin: 0 0 8px; font-size: 15px; }
.box p { margin: 0 0 8px; white-space: pre-wrap; overflow-wrap: anywhere; }
.box input { width: 100%; margin: 4px 0 8px; padding: 6px 8px; font: inherit; }
.box footer { display: flex; justify-content: flex-end; gap: 8px; margin-top: 12px; }
.box button { padding: 5px 16px; font: inherit; }
iframe { position: absolute; border: 0; pointer-events: auto; background: transparent; color-scheme: normal; }
`;

/**
 * The layer over the page in which the stand-in draws menus, dialogs and views. The page's styles and scripts have no
 * access to it.
 */
export interface DeskLayer {
  /**
   * Appends the element as the last one. Whoever adds it also removes it, as the boxes do.
   */
  add(element: HTMLElement): void;
}

/**
 * Each layer makes its own host element, so parts that draw on the same page should share one
 * layer.
 */
export function createDeskLayer(): DeskLayer {
  let root: ShadowRoot | undefined;

  function make(): ShadowRoot {
    const host = document.createElement(DESK_ELEMENT);
    // In closed mode `host.shadowRoot` is null, so the root returned here has to be kept.
    const made = host.attachShadow({ mode: 'closed' });
    const style = document.createElement('style');
    style.textContent = STYLE;
    made.append(style);
    // Attached beside the body, so it stays when a page replaces the body's content.
    document.documentElement.append(host);
    return made;
  }

  return {
    add(element) {
      // Created at its first use, because the document is still empty when this script starts.
      root ??= make();
      root.append(element);
    },
  };
}

/**
 * Creates an element whose type follows from its tag name. Text is set as plain text, so markup in
 * it is shown and not parsed, and an empty class name adds no attribute.
 */
export function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  className = '',
  text = '',
): HTMLElementTagNameMap[Name] {
  const made = document.createElement(name);
  if (className) made.className = className;
  if (text) made.textContent = text;
  return made;
}
