import type { Connectivity } from '../platform/platform-interfaces';

/** An empty picture of 4:3, so that one without a size of its own fills the width it may take. */
export const GRAY_BLOCK_SRC = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"></svg>',
)}`;
export const GRAY_BLOCK_CLASSES: readonly string[] = ['bg-gray-200', 'dark:bg-surface-2'];
export const ADDRESS_ATTRIBUTE = 'data-gray-block';
export const ALT_ATTRIBUTE = 'data-gray-block-alt';

export interface GrayBlockOptions {
  document: Document;
  /** Any other picture that fails is left to the page engine. */
  isSitePicture(address: string): boolean;
  connectivity: Connectivity;
  /** Told the address of each new block. */
  onGray?: (address: string) => void;
}

/**
 * Turns every picture of the site that cannot be loaded into a plain gray area, and tries them all again once
 * the site can be reached. Returns the function that stops it; blocks on the page stay blocks.
 */
export function watchGrayBlocks({
  document: page,
  isSitePicture,
  connectivity,
  onGray,
}: GrayBlockOptions): () => void {
  // A picture's own events do not bubble: only the capture phase of the page hears them all.
  function hearFailure({ target }: { target: unknown }): void {
    if (!(target instanceof HTMLImageElement) || isBlock(target)) return;
    takeMarksOff(target);
    const address = target.currentSrc || target.src;
    if (!isSitePicture(address)) return;
    target.setAttribute(ADDRESS_ATTRIBUTE, address);
    target.setAttribute(ALT_ATTRIBUTE, target.alt);
    target.alt = '';
    target.classList.add(...GRAY_BLOCK_CLASSES);
    target.src = GRAY_BLOCK_SRC;
    onGray?.(address);
  }

  function hearLoad({ target }: Event): void {
    if (target instanceof HTMLImageElement && !isBlock(target)) takeMarksOff(target);
  }

  function loadAgain(online: boolean): void {
    if (!online) return;
    for (const picture of page.querySelectorAll<HTMLImageElement>(`img[${ADDRESS_ATTRIBUTE}]`)) {
      const address = isBlock(picture) ? picture.getAttribute(ADDRESS_ATTRIBUTE) : null;
      takeMarksOff(picture);
      if (address !== null) picture.src = address;
    }
  }

  page.addEventListener('error', hearFailure, true);
  page.addEventListener('load', hearLoad, true);
  const stopHearing = connectivity.subscribe(loadAgain);
  // Those that failed before anybody heard them
  for (const target of page.images) if (target.complete && target.naturalWidth === 0) hearFailure({ target });
  return () => {
    page.removeEventListener('error', hearFailure, true);
    page.removeEventListener('load', hearLoad, true);
    stopHearing();
  };
}

/** A screen may put another picture into the element of a block, which is none from then on. */
function isBlock(picture: HTMLImageElement): boolean {
  return picture.hasAttribute(ADDRESS_ATTRIBUTE) && picture.getAttribute('src') === GRAY_BLOCK_SRC;
}

function takeMarksOff(picture: HTMLImageElement): void {
  if (!picture.hasAttribute(ADDRESS_ATTRIBUTE)) return;
  // Words that are there came with another picture.
  if (picture.alt === '') picture.alt = picture.getAttribute(ALT_ATTRIBUTE) ?? '';
  picture.removeAttribute(ADDRESS_ATTRIBUTE);
  picture.removeAttribute(ALT_ATTRIBUTE);
  picture.classList.remove(...GRAY_BLOCK_CLASSES);
}
