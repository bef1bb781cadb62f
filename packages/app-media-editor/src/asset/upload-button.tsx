/*
 * Opens the browser's file chooser from a styled button and sends the picked files to the matching
 * uploader. The hidden input only collects the files; upload sorts them, reports those left out
 * and starts the rest.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { UPLOAD_ASSET_LABEL } from '@velmora/core/media-editor/asset/asset-words';
import { ASSET_UPLOAD_ACCEPT, splitUploadPicks } from '@velmora/core/media-editor/media-file-kinds';
import { leftOutWords } from '@velmora/core/media-file/file-words';
import { uploadAssets, uploadVideoAssets } from '@velmora/hooks/media-editor/asset/asset-uploader';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useRef } from 'react';

export function UploadButton() {
  const work = useAssetWork();
  const tellLeftOut = useRefusalToast();
  const chooser = useRef<HTMLInputElement>(null);

  // The accept attribute is only a hint to the browser, so other files can still arrive here.
  // Clips wait until the call for the pictures has finished, and they are not started if it
  // rejects.
  async function upload(files: readonly File[]): Promise<void> {
    const { pictures, clips, others } = splitUploadPicks(files);
    tellLeftOut(leftOutWords(others, '這裡只能上傳圖片、影片、PDF 和 AI 檔。'));
    if (pictures.length > 0) await uploadAssets(work, pictures);
    if (clips.length > 0) await uploadVideoAssets(work, clips);
  }

  return (
    <>
      <Button onClick={() => chooser.current?.click()}>
        <Icon name="upload" />
        {UPLOAD_ASSET_LABEL}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={ASSET_UPLOAD_ACCEPT}
        onChange={({ currentTarget }) => {
          // Copied into an array first, because clearing the input below also empties its file
          // list.
          const files = [...(currentTarget.files ?? [])];
          // Otherwise the browser would report no change if the same files are picked again.
          currentTarget.value = '';
          void upload(files);
        }}
      />
    </>
  );
}
