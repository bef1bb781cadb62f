import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useMediaFiles } from '../../media-file/use-media-files';
import { useFileDownload, usePictureWork } from '../../platform/platform-context';
import { type BatchDownloadState, createBatchDownloadStore } from './batch-download-store';
import { createDownloadChoicesStore, type DownloadChoicesState } from './download-choices-store';
import type { DownloadParts } from './download-files';

export function useDownloadParts(): DownloadParts {
  const mediaFiles = useMediaFiles();
  const pictureWork = usePictureWork();
  const fileDownload = useFileDownload();
  return useMemo(() => ({ mediaFiles, pictureWork, fileDownload }), [mediaFiles, pictureWork, fileDownload]);
}

/** The options in one 下載選項 dialog. Each opening starts with the original size of the picture. */
export function useDownloadChoices(): DownloadChoicesState {
  const download = useDownloadParts();
  const [store] = useState(() => createDownloadChoicesStore({ download }));
  return useStore(store);
}

/** The options in one 批量下載 dialog. The size and the format are kept when it is closed and opened again. */
export function useBatchDownload(): BatchDownloadState {
  const download = useDownloadParts();
  const [store] = useState(() => createBatchDownloadStore({ download }));
  return useStore(store);
}
