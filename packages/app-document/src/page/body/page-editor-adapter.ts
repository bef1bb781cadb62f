/*
 * Binds the editor's uploads and imports to one HTTP client and one page. Uploads send a file from
 * the device, while the other three functions pass on a URL together with the page id.
 */
import { createPageBookmark, importPageFile, importPageImage } from '@velmora/core/document/page-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { sendBodyUpload } from '@velmora/core/media-editor/asset/asset-uploads';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';

export const pageEditorAdapter = (
  http: HttpClient,
  pageId: string,
  fileUpload: FileUpload,
): EditorAdapter => ({
  // Only the `url` of the upload's result is returned here, whereas `uploadFile` hands on the
  // whole result.
  uploadImage: async (file, watch) => (await sendBodyUpload(http, fileUpload, file, 'image', watch)).url,
  uploadFile: (file, watch) => sendBodyUpload(http, fileUpload, file, 'file', watch),
  importImageFromUrl: (url) => importPageImage(http, pageId, url),
  importFileFromUrl: (url) => importPageFile(http, pageId, url),
  fetchBookmarkPreview: (url) => createPageBookmark(http, pageId, url),
});
