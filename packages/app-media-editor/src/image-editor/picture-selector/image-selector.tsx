/*
 * Shows the image assets in a tool window and puts the picked or uploaded one on the canvas as a
 * layer. Mounting it starts a read of the asset list with images only, and the grid goes from
 * placeholders to tiles when that read ends. Both ways of adding hand their promise to `onAdding`
 * at once and close the window after success. The work can outlast the window, so everything that
 * follows it first checks whether the window is still mounted.
 */
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { ownPictureSize } from '@velmora/core/web/media-editor/own-picture-size';
import { loadAssets } from '@velmora/hooks/media-editor/asset/asset-reads';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import {
  addAssetLayer,
  type PictureAdding,
  uploadPictureLayer,
} from '@velmora/hooks/media-editor/image-editor/picture-layer-add';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useAlertBox } from '@velmora/hooks/platform/platform-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useLayoutEffect, useState } from 'react';
import { AssetsFailed } from '../../asset/assets-failed';
import { LaterAssets } from '../../asset/later-assets';
import { useEditor } from '../editor-context';
import { ToolWindow, type ToolWindowProps } from '../parts/tool-window';
import { AssetTile, LoadingTile } from './asset-tile';
import { UploadTile } from './upload-tile';

/**
 * Together with the upload tile they fill two rows of the three columns.
 */
const LOADING_TILES = 5;

/** The dialog 選擇圖片. It adds a picture from 資源, or a new one, to the canvas. */
export function ImageSelector({
  onAdding,
  ...props
}: Pick<ToolWindowProps, 'toolPanelElement' | 'triggerElement' | 'onClose'> & {
  /** `added` ends when the picture is on the canvas, or could not be added. */
  onAdding(added: Promise<unknown>): void;
}) {
  const { onClose } = props;
  const { store: editor } = useEditor();
  const work = useAssetWork();
  const mediaFiles = useMediaFiles();
  const alertBox = useAlertBox();
  const isMounted = useIsMounted();
  const isReading = useAssetList(work.assets, ({ isLoading }) => isLoading);
  // Only a failed first read replaces the end of the grid with the retry view. After another
  // failure `LaterAssets` stays there.
  const hasFailed = useAssetList(work.assets, ({ failedRead }) => failedRead === 'first');
  const assets = useAssetList(work.assets, (list) => list.assets);
  // Stays false until the read started below is done. Until then, a click outside does not close
  // the window.
  const [hasRead, setHasRead] = useState(false);
  const [isUploading, setUploading] = useState(false);

  // This runs before the first paint, which would otherwise show the list of 資源 with its clips and files.
  useLayoutEffect(() => {
    // The cleanup clears this, so a read that ends after the window has closed, or after `work`
    // has changed, no longer sets the state.
    let isOpen = true;
    void loadAssets(work, { type: 'image' }).then(() => isOpen && setHasRead(true));
    return () => {
      isOpen = false;
    };
  }, [work]);

  // What both ways of adding need from this window: the target editor, a way to load a picture and
  // a way to tell the person about a problem.
  const adding: PictureAdding = {
    editor,
    loadPicture: async (url) => ownPictureSize(await mediaFiles.read(url)),
    // An awaited message goes to the alert box, whose result is passed back. Any other is shown as
    // an error through `work`.
    alert: (words, isAwaited) => (isAwaited ? alertBox.tell(words) : work.say(words, 'error')),
  };
  // The person may have closed the window while the picture was being added. A second `onClose`
  // would make the button that opened it read the asset list again.
  const closeIfOpen = () => {
    if (isMounted()) onClose();
  };
  // An asset without an `image_url` is ignored. If adding fails, the window stays open, so another
  // picture can be picked.
  const add = (asset: Asset) => {
    if (!asset.image_url) return;
    const added = addAssetLayer(work, adding, asset);
    onAdding(added);
    added.then(closeIfOpen, (error: unknown) =>
      console.warn('A picture was not added to the canvas:', error),
    );
  };
  // The asset tiles are disabled during an upload, so no other picture can be picked from them
  // meanwhile.
  const upload = async (file: File) => {
    setUploading(true);
    const added = uploadPictureLayer(work, adding, file);
    // Passed on before the wait, so that the caller knows about the upload from its start, even if
    // the window closes before it ends.
    onAdding(added);
    const isAdded = await added;
    setUploading(false);
    // A false result means that no picture was added. The window then stays open for another try.
    if (isAdded) closeIfOpen();
  };

  return (
    <ToolWindow {...props} title="選擇圖片" testId="image-selector" closesOnOutside={hasRead}>
      <div className="grid min-h-0 auto-rows-max grid-cols-3 gap-2 overflow-y-auto p-3 pt-1">
        <UploadTile isUploading={isUploading} onPick={(file) => void upload(file)} />
        {isReading
          ? Array.from({ length: LOADING_TILES }, (_, at) => <LoadingTile key={at} />)
          : assets
              // If the read failed, the list still contains the clips and files of 資源.
              .filter(({ type }) => type === 'image')
              .map((asset) => (
                <AssetTile key={asset.id} asset={asset} disabled={isUploading} onPick={() => add(asset)} />
              ))}
        <div className="col-span-full">
          {hasFailed ? (
            <AssetsFailed onRetry={loadAssets} />
          ) : (
            !isReading && <LaterAssets rootMargin="200px 0px" />
          )}
        </div>
      </div>
    </ToolWindow>
  );
}
