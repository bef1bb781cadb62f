/*
 * Listens on the body's root element, turns a click into a press and hands it to the platform: a
 * link is opened, a file is saved. The listeners are replaced whenever the root, the editable
 * state or a platform service changes.
 */
import { editorPressOf, MIDDLE_BUTTON } from '@velmora/editor/content-editor/editor-press';
import { drawnMediaSrc } from '@velmora/editor/paste-media/media-addresses';
import { useLinkOpening, useSiteFileDownload, useSitePages } from '@velmora/hooks/platform/platform-context';
import { useEffect } from 'react';

/**
 * Opens links and saves files when they are clicked in a body. A host can handle a click itself in the capture phase.
 */
export function useEditorPresses(root: HTMLElement | null, editable: boolean): void {
  const linkOpening = useLinkOpening();
  const fileDownload = useSiteFileDownload();
  const sitePages = useSitePages();

  useEffect(() => {
    if (!root) return;
    const onPress = (event: MouseEvent) => {
      // The right button also fires `auxclick`, so without the check of the button a right click
      // would open the link.
      if (event.defaultPrevented || (event.type === 'auxclick' && event.button !== MIDDLE_BUTTON)) return;
      const press = editorPressOf(event, root, editable);
      if (!press) return;
      // Comes after the check for a press, so other clicks keep their usual effect in the browser.
      event.preventDefault();
      if (press.kind === 'open') {
        void linkOpening.open(press.address);
      } else {
        const address = drawnMediaSrc(press.address, (path) => sitePages.address(path));
        void fileDownload.saveAddress({ address, name: press.name });
      }
    };
    root.addEventListener('click', onPress);
    root.addEventListener('auxclick', onPress);
    return () => {
      root.removeEventListener('click', onPress);
      root.removeEventListener('auxclick', onPress);
    };
  }, [root, editable, linkOpening, fileDownload, sitePages]);
}
