import type { Connectivity } from '../platform/platform-interfaces';

/** An empty picture with the proportions 4:3. It gives a picture of unknown size the available width. */
export const GRAY_BLOCK_SRC = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"></svg>',
)}`;
export const GRAY_BLOCK_CLASSES: readonly string[] = ['bg-gray-200', 'dark:bg-surface-2'];
export const ADDRESS_ATTRIBUTE = 'data-gray-block';
export const ALT_ATTRIBUTE = 'data-gray-block-alt';

export interface GrayBlockOptions {
  document: Document;
  /** Pictures from elsewhere are left to the browser. */
  isSitePicture(address: string): boolean;
  connectivity: Connectivity;
  /** Called with the address of each picture that is replaced. */
  onGray?: (address: string) => void;
}

/**
 * Replaces pictures of the site that cannot be loaded by a gray area, and tries to load them again once the site can be
 * reached. Returns the function that stops this, after which the gray areas stay.
 */
export function watchGrayBlocks({
  document: page,
  isSitePicture,
  connectivity,
  onGray,
}: GrayBlockOptions): () => void {
  // The events of a picture do not bubble, so they are handled in the capture phase.
  function handleFailure({ target }: { target: unknown }): void {
    if (!(target instanceof HTMLImageElement) || isBlock(target)) return;
    removeMarks(target);
    const address = target.currentSrc || target.src;
    if (!isSitePicture(address)) return;
    target.setAttribute(ADDRESS_ATTRIBUTE, address);
    target.setAttribute(ALT_ATTRIBUTE, target.alt);
    target.alt = '';
    target.classList.add(...GRAY_BLOCK_CLASSES);
    target.src = GRAY_BLOCK_SRC;
    onGray?.(address);
  }

  function handleLoad({ target }: Event): void {
    if (target instanceof HTMLImageElement && !isBlock(target)) removeMarks(target);
  }

  function loadAgain(online: boolean): void {
    if (!online) return;
    for (const picture of page.querySelectorAll<HTMLImageElement>(`img[${ADDRESS_ATTRIBUTE}]`)) {
      const address = isBlock(picture) ? picture.getAttribute(ADDRESS_ATTRIBUTE) : null;
      removeMarks(picture);
      if (address !== null) picture.src = address;
    }
  }

  page.addEventListener('error', handleFailure, true);
  page.addEventListener('load', handleLoad, true);
  const stopListening = connectivity.subscribe(loadAgain);
  // Some pictures may have failed before the listener was added.
  for (const target of page.images)
    if (target.complete && target.naturalWidth === 0) handleFailure({ target });
  return () => {
    page.removeEventListener('error', handleFailure, true);
    page.removeEventListener('load', handleLoad, true);
    stopListening();
  };
}

/** False if the element has got another picture since it was replaced. */
function isBlock(picture: HTMLImageElement): boolean {
  return picture.hasAttribute(ADDRESS_ATTRIBUTE) && picture.getAttribute('src') === GRAY_BLOCK_SRC;
}

function removeMarks(picture: HTMLImageElement): void {
  if (!picture.hasAttribute(ADDRESS_ATTRIBUTE)) return;
  // The element may have got a new picture with a text of its own, which is kept.
  if (picture.alt === '') picture.alt = picture.getAttribute(ALT_ATTRIBUTE) ?? '';
  picture.removeAttribute(ADDRESS_ATTRIBUTE);
  picture.removeAttribute(ALT_ATTRIBUTE);
  picture.classList.remove(...GRAY_BLOCK_CLASSES);
}
