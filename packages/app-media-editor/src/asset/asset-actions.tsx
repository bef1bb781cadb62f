/*
 * Shows the buttons for whatever can be done with an asset. `assetActions` decides which actions
 * apply and in which order, and a table maps each one to a component that carries it out. Each
 * component keeps its own small state, such as an open dialog or a running request, and they all
 * draw the same `AssetActionButton`. Cards show them as a grid of icons, and a preview as a row
 * with text.
 */
import { cn } from '@velmora/core/look/cn';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { type AssetAction, assetActions } from '@velmora/core/media-editor/asset/asset-actions';
import { makePermanent, removeAsset } from '@velmora/hooks/media-editor/asset/asset-changes';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { useTabActions } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { type ComponentType, useState } from 'react';
import { writeInNextCard } from '../card/write-in-next-card';
import { ImagePreviewDialog } from '../preview/image-preview-dialog';
import { VideoPreviewDialog } from '../preview/video-preview-dialog';
import { AssetActionButton } from './asset-action-button';
import { DownloadButton, FileDownloadButton, VideoDownloadButton } from './asset-download-buttons';

export interface AssetActionsProps {
  asset: Asset;
  /** Shows the labels as text. */
  showLabel?: boolean;
  /** Leaves out the button that opens the preview. Set in the preview itself. */
  hidePreview?: boolean;
}

export function AssetActions({ asset, showLabel = false, hidePreview = false }: AssetActionsProps) {
  // With `hidePreview`, a list of preview, download and delete becomes download and delete. The
  // order of the rest is kept.
  const actions = assetActions(asset).filter((action) => !hidePreview || !PREVIEWS.has(action));
  return (
    <div className={cn('gap-1', showLabel ? 'flex flex-wrap gap-2' : 'grid grid-cols-3')}>
      {actions.map((action) => {
        // The component is taken from a constant table, so its type stays the same between renders
        // and an open dialog keeps its state.
        const ActionButton = BUTTONS[action];
        return <ActionButton key={action} asset={asset} showLabel={showLabel} />;
      })}
    </div>
  );
}

/**
 * Every button in the table takes these same props, so `AssetActions` can render them without
 * knowing which action it has.
 */
export interface AssetButtonProps {
  asset: Asset;
  showLabel: boolean;
}

/**
 * Both kinds of preview belong here, since a button that opens a preview would be pointless inside
 * one.
 */
const PREVIEWS: ReadonlySet<AssetAction> = new Set(['preview', 'videoPreview']);

/**
 * The `Record` type makes the compiler reject an `AssetAction` that has no button. The components
 * can be named here before their definitions, because function declarations are hoisted.
 */
const BUTTONS: Record<AssetAction, ComponentType<AssetButtonProps>> = {
  preview: PreviewButton,
  designInWorkspace: DesignInWorkspaceButton,
  editImage: EditImageButton,
  download: DownloadButton,
  videoPreview: VideoPreviewButton,
  videoDownload: VideoDownloadButton,
  fileDownload: FileDownloadButton,
  keep: SaveButton,
  delete: DeleteButton,
};

function PreviewButton({ asset: { image_url, prompt }, showLabel }: AssetButtonProps) {
  // The dialog is mounted only while it is open, so a grid of many cards does not carry a closed
  // dialog for each.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <AssetActionButton label="查看圖片" icon="eye" showLabel={showLabel} onClick={() => setIsOpen(true)} />
      {isOpen && (
        <ImagePreviewDialog imageUrl={image_url ?? ''} prompt={prompt} onClose={() => setIsOpen(false)} />
      )}
    </>
  );
}

function VideoPreviewButton({ asset: { video_url, prompt }, showLabel }: AssetButtonProps) {
  // As with the picture, closing unmounts the dialog and the player with it, so the clip does not
  // go on playing unseen.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <AssetActionButton label="查看影片" icon="play" showLabel={showLabel} onClick={() => setIsOpen(true)} />
      {isOpen && (
        <VideoPreviewDialog videoUrl={video_url ?? ''} prompt={prompt} onClose={() => setIsOpen(false)} />
      )}
    </>
  );
}

function DesignInWorkspaceButton({ asset: { image_url, ai_image_theme_id }, showLabel }: AssetButtonProps) {
  const { designInWorkspace } = useTabActions();
  const [isBusy, setIsBusy] = useState(false);
  // The picture is read before the tab opens. A second press during that time would create a second card.
  const design = async () => {
    // While this is set, `AssetActionButton` ignores presses but is only marked with
    // `aria-disabled`, so it keeps the keyboard focus.
    setIsBusy(true);
    // The work is passed as a function, so `writeInNextCard` decides when it starts. The theme
    // goes along with the picture's address.
    await writeInNextCard(() => designInWorkspace(image_url ?? '', ai_image_theme_id));
    setIsBusy(false);
  };
  return (
    <AssetActionButton
      label="到智能工作台設計"
      shownLabel="智能工作台"
      icon="sparkles"
      showLabel={showLabel}
      isBusy={isBusy}
      onClick={() => void design()}
    />
  );
}

function EditImageButton({ asset: { image_url }, showLabel }: AssetButtonProps) {
  // The tab actions come from the context of the media editor, so this button works only inside
  // it.
  const { editImageInEditor } = useTabActions();
  return (
    <AssetActionButton
      label="編輯圖片"
      icon="pencil"
      showLabel={showLabel}
      onClick={() => editImageInEditor(image_url ?? '')}
    />
  );
}

/**
 * Keeps no state of its own. Whether the button is shown follows from `assetActions` for the asset
 * that is passed in.
 */
function SaveButton({ asset: { id }, showLabel }: AssetButtonProps) {
  const work = useAssetWork();
  return (
    <AssetActionButton
      label="永久保存"
      icon="bookmark"
      showLabel={showLabel}
      onClick={() => void makePermanent(work, id)}
    />
  );
}

function DeleteButton({ asset: { id }, showLabel }: AssetButtonProps) {
  const work = useAssetWork();
  // The first press only asks. Nothing is removed until the dialog is confirmed, and cancelling
  // just resets this.
  const [isAsked, setIsAsked] = useState(false);
  return (
    <>
      <AssetActionButton label="刪除" icon="trash" showLabel={showLabel} onClick={() => setIsAsked(true)} />
      {isAsked && (
        <ConfirmDialog
          open
          title="刪除資源"
          message="確定要刪除此資源嗎？資源頁面不會再顯示它；已經放進對話、文件或資料列的地方仍會顯示。"
          confirmLabel="確認"
          danger
          onCancel={() => setIsAsked(false)}
          onConfirm={() => {
            // Closed before the request starts, so the dialog does not stay open while the removal
            // runs and cannot be confirmed again.
            setIsAsked(false);
            void removeAsset(work, id);
          }}
        />
      )}
    </>
  );
}
