import {
  importRowFile,
  importRowPicture,
  readRowBookmark,
} from '@velmora/core/custom-data/row/row-body-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { sendBodyUpload } from '@velmora/core/media-editor/asset/asset-uploads';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';
import type { RowBodyPort } from './row-body-port';

/** The functions that the editor of a row calls. Before a file is added to a new row, the row is created. */
export function createRowEditorAdapter(
  http: HttpClient,
  fileUpload: FileUpload,
  { state, requireRow }: Pick<RowBodyPort, 'state' | 'requireRow'>,
): EditorAdapter {
  /** Returns the view in which the row is open. The requests name it, because it may be what gives access to the row. */
  const through = () => state().through;

  return {
    async uploadImage(file, watch) {
      await requireRow();
      return (await sendBodyUpload(http, fileUpload, file, 'image', watch)).url;
    },
    async uploadFile(file, watch) {
      await requireRow();
      return sendBodyUpload(http, fileUpload, file, 'file', watch);
    },
    importImageFromUrl: async (url) => importRowPicture(http, await requireRow(), url, through()),
    importFileFromUrl: async (url) => importRowFile(http, await requireRow(), url, through()),
    fetchBookmarkPreview: async (url) => readRowBookmark(http, await requireRow(), url, through()),
  };
}
