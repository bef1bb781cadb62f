/*
 * Opens and closes the panel of designs and versions, and owns the state of the dialogs that start
 * from it. The tabs only report what was pressed; this component remembers it and renders the
 * matching dialog beside the panel, so the dialog outlives the panel. Commands on designs go to
 * the store `editFiles`, which may be null. The list is loaded each time the panel opens and again
 * after permissions were saved.
 */
import type { EditFileRow } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { noneWords } from '@velmora/core/async/read';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { usePresence } from '@velmora/ui/use-presence';
import { useId, useState } from 'react';
import { MediaPermissionWindow } from '../../group/media-permission-window';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { ToolWindow } from '../parts/tool-window';
import type { PictureExports } from '../use-picture-exports';
import { ToolButton } from '../tool-panel/tool-button';
import { CreateDesignDialog } from './create-design-dialog';
import { DeleteDesignQuestion } from './delete-design-question';
import { DesignFilesTab } from './design-files-tab';
import { PictureDownload } from './picture-download';
import { useKeepPicture } from './use-keep-picture';
import { VersionHistoryTab } from './version-history-tab';

export interface HistoryPanelButtonProps extends Pick<PictureExports, 'drawPicture'> {
  toolPanelElement: HTMLElement | null;
  /**
   * The same function as `makePermanent` of the exports, under the name of an event. It goes to
   * useKeepPicture, which expects it to answer whether the picture was saved.
   */
  onMakePermanent: PictureExports['makePermanent'];
}

const TITLE = '設計檔案';
/**
 * How long the panel stays mounted after it was closed, so that it can fade or move out.
 */
const LEAVE_MS = 150;

type Tab = 'files' | 'versions';
/**
 * `as const` keeps the values as the literals 'files' and 'versions', which match `Tab`, instead
 * of widening them to string.
 */
const TABS = [
  { value: 'files', label: '設計' },
  { value: 'versions', label: '版本歷史' },
] as const;
const PANEL_CLASS = 'flex min-h-0 grow flex-col';

/**
 * The button 「設計檔案」 with its panel. The dialogs are rendered here, because the panel closes when a dialog is clicked.
 */
export function HistoryPanelButton({
  toolPanelElement,
  onMakePermanent,
  drawPicture,
}: HistoryPanelButtonProps) {
  // Without `editFiles`, the list shows its reading note, and creating a design answers false,
  // which leaves that dialog open.
  const { store: editor, editFiles, history, persistence } = useEditor();
  const currentFileId = useImageEditorStore(editor, (state) => state.currentFileId);
  // The element is kept in state and not in a ref, because the panel needs it as a prop and a ref
  // would not cause a render when it is set.
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const [isOpen, setOpen] = useState(false);
  // Kept outside the panel, which unmounts when it closes, so the panel opens again on the tab
  // that was used last.
  const [tab, setTab] = useState<Tab>('files');
  const [isMaking, setMaking] = useState(false);
  // The row to be deleted, or null while no question is shown. It is a copy of the choice, so the
  // dialog can show the name even after the panel has closed.
  const [deleted, setDeleted] = useState<EditFileRow | null>(null);
  const [permissions, setPermissions] = useState<string | null>(null);
  const [isDownloadOpen, setDownloadOpen] = useState(false);
  // The hook is called here and not in the tab, so a save that is running still shows its spinner
  // when the panel is closed and opened again.
  const { keepState, keep } = useKeepPicture(onMakePermanent);
  // After closing, `isOpen` is false at once while `isPresent` stays true for 150 ms. In that time
  // the panel is rendered with `isLeaving`. With reduced motion the delay is 0.
  const isPresent = usePresence(isOpen, prefersReducedMotion() ? 0 : LEAVE_MS);
  const panelId = useId();

  const loadFiles = () => void editFiles?.getState().load();
  const toggle = () => {
    // `isOpen` still has the value from before the press, so this loads when the panel is about to
    // open and not when it closes.
    if (!isOpen) loadFiles();
    setOpen(!isOpen);
  };

  return (
    <>
      <ToolButton
        ref={setButton}
        tooltip={TITLE}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-controls={isPresent ? panelId : undefined}
        onClick={toggle}
      >
        <EditorIcon name="folder-clock" />
      </ToolButton>
      {isPresent && (
        <ToolWindow
          id={panelId}
          title={TITLE}
          testId="history-panel"
          toolPanelElement={toolPanelElement}
          triggerElement={button}
          isLeaving={!isOpen}
          onClose={() => setOpen(false)}
        >
          <TabRail
            label={TITLE}
            testPrefix="history-panel-tab"
            tabs={TABS}
            value={tab}
            onValueChange={setTab}
            className="flex min-h-0 grow flex-col"
          >
            <TabRailPanel value="files" className={PANEL_CLASS}>
              <DesignFilesTab
                list={editFiles}
                currentFileId={currentFileId}
                keepState={keepState}
                onCreate={() => setMaking(true)}
                onKeep={keep}
                onDownload={() => {
                  // This press does not lead to a click in a dialog first, so the panel is closed
                  // here explicitly before the download dialog opens.
                  setOpen(false);
                  setDownloadOpen(true);
                }}
                onOpenPermissions={setPermissions}
                onDelete={setDeleted}
              />
            </TabRailPanel>
            <TabRailPanel value="versions" className={PANEL_CLASS}>
              <VersionHistoryTab editor={editor} history={history} persistence={persistence} />
            </TabRailPanel>
          </TabRail>
        </ToolWindow>
      )}

      {isMaking && (
        <CreateDesignDialog
          onCreate={async (name, description) =>
            (await editFiles?.getState().createAndOpen(name, description)) ?? false
          }
          onClose={() => setMaking(false)}
        />
      )}
      {deleted && (
        <DeleteDesignQuestion
          file={deleted}
          onDelete={async () => editFiles?.getState().remove(deleted.id)}
          onClose={() => setDeleted(null)}
        />
      )}
      {permissions !== null && (
        <MediaPermissionWindow
          address={permissions}
          emptyNote={noneWords('還沒有加入任何對象。只有擁有者能使用這個設計。')}
          onSaved={loadFiles}
          onClose={() => setPermissions(null)}
        />
      )}
      <PictureDownload
        open={isDownloadOpen}
        drawPicture={drawPicture}
        onClose={() => setDownloadOpen(false)}
      />
    </>
  );
}
