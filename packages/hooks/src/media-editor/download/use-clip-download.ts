import { logError } from '@velmora/core/http/log-error';
import { useMediaEditor } from '../frame/media-editor-context';
import { saveClip } from './download-files';
import { useDownloadParts } from './use-downloads';

/** Returns a function that saves a stored clip, and shows a message if that fails. */
export function useClipDownload(): (address: string, name: string) => Promise<void> {
  const parts = useDownloadParts();
  const { notify } = useMediaEditor().stores;
  return async (address, name) => {
    try {
      await saveClip(parts, address, name);
    } catch (error) {
      logError('Failed to download video:', error);
      notify('影片下載失敗，請再試一次', 'error');
    }
  };
}
