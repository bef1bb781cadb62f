import { call } from '../../http/endpoint';
import { serverMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { UNNAMED_FILE } from '../../media-file/file-words';
import type { SiteFileDownload } from '../../platform/platform-interfaces';
import { runEndpoints } from './run-endpoints';
import type { RunFileLine } from './run-files';

const DOWNLOAD_FAILED = '這個檔案下載不了，請再試一次。';

export interface RunFileDownloadParts {
  http: HttpClient;
  fileDownload: SiteFileDownload;
}

/** Saves a file of a run. Returns the error message if that fails. */
export async function downloadRunFile(
  { http, fileDownload }: RunFileDownloadParts,
  { id, fileName }: Pick<RunFileLine, 'id' | 'fileName'>,
): Promise<string | undefined> {
  try {
    const { url } = (await call(http, runEndpoints.fileDownload, { params: { file: id } })).data;
    await fileDownload.saveAddress({ address: url, name: fileName || UNNAMED_FILE });
    return undefined;
  } catch (error) {
    return serverMessage(error, DOWNLOAD_FAILED);
  }
}

/** The address from which the browser can load a picture of a run. */
export async function readRunFilePreview(http: HttpClient, fileId: string): Promise<string> {
  return (await call(http, runEndpoints.filePreview, { params: { file: fileId } })).data.url;
}
