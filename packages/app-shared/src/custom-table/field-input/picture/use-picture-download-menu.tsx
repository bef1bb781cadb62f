/*
 * Offers a download of a picture in a menu that opens where the person right-clicked. The click
 * position is the only state: a point means open, null means closed.
 */
import {
  pictureOriginalFile,
  type FieldPicture,
} from '@velmora/core/custom-table/field-input/picture-values';
import { PICTURE_FIELD_WORDS } from '@velmora/core/custom-table/field-input/picture-words';
import { useOptionalSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { PointMenu } from '@velmora/ui/menu/point-menu';
import type { Point } from '@velmora/ui/menu/menu-reference';
import { useState, type MouseEvent, type ReactNode } from 'react';

interface PictureDownloadMenu {
  openMenu?: (event: MouseEvent) => void;
  /** Must be rendered beside the picture. */
  menu?: ReactNode;
}

/** The right-click menu of a picture. A client that cannot save files shows the browser's own menu. */
export function usePictureDownloadMenu(picture: FieldPicture): PictureDownloadMenu {
  const download = useOptionalSiteFileDownload();
  const [at, setAt] = useState<Point | null>(null);
  // Both hooks run before this return, so their order stays the same. The empty result leaves the
  // picture without a handler for the right-click.
  if (!download) return {};
  return {
    openMenu(event) {
      // Without this the browser's own menu would open as well.
      event.preventDefault();
      setAt({ x: event.clientX, y: event.clientY });
    },
    menu: at && (
      <PointMenu
        at={at}
        onClose={() => setAt(null)}
        rows={[
          {
            key: 'download',
            label: PICTURE_FIELD_WORDS.download,
            icon: 'download',
            // Saves the original file, even where the tile shows only a thumbnail.
            run: () => void download.saveAddress(pictureOriginalFile(picture)),
          },
        ]}
      />
    ),
  };
}
