/*
 * Lays out the theme tab: the list, the settings of the selected theme, the gallery, and two
 * windows that open over them. Which theme is selected lives in the shared store, while this
 * component holds only what a window is about. The list and the panel ask for a window by a
 * callback, and the answer goes back to the store as a removal or a fresh read of the access
 * rights.
 */
import { noneWords } from '@velmora/core/async/read';
import {
  DELETE_THEME_CANCEL,
  DELETE_THEME_CONFIRM,
  DELETE_THEME_LABEL,
  NO_THEME_PICKED_HINT,
  themeDeleteQuestion,
} from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';
import { MediaPermissionWindow } from '../group/media-permission-window';
import { ThemeGallery } from './theme-gallery';
import { ThemeListPanel } from './theme-list-panel';
import { ThemeSettingsPanel } from './theme-settings-panel';

/** The 圖像主題 tab. */
export function ThemeTab() {
  const { themes } = useMediaEditor().stores;
  // Gives `undefined` when nothing is selected or the selected id is no longer in the list, for
  // example after a removal; the hint then takes the place of the panel.
  const picked = useThemeState(themes, (state) =>
    state.themes.find(({ id }) => id === state.selectedThemeId),
  );
  // Keeps the id and the name from the moment of asking, so the question and the removal concern
  // the same theme even if another one gets selected meanwhile. `null` means closed.
  const [deleting, setDeleting] = useState<{ id: string; name: string } | null>(null);
  const [permissions, setPermissions] = useState<string | null>(null);

  return (
    <div className="mx-auto flex max-w-7xl flex-col gap-8 p-6">
      <div className="flex flex-col gap-6 lg:flex-row">
        <div className="min-w-0 lg:w-1/4">
          <ThemeListPanel onAskDelete={(id, name) => setDeleting({ id, name })} />
        </div>
        <div className="min-w-0 lg:w-3/4">
          {picked ? (
            // With this key, another theme has new inputs, so that unsaved text or an open window never applies to the
            // wrong theme.
            <ThemeSettingsPanel
              key={picked.id}
              theme={picked}
              readOnly={!picked.access.may_edit}
              onOpenPermissions={setPermissions}
            />
          ) : (
            <p className="flex min-h-60 items-center justify-center rounded-xl border border-dashed border-line text-muted">
              {NO_THEME_PICKED_HINT}
            </p>
          )}
        </div>
      </div>
      <ThemeGallery />
      {permissions !== null && (
        <ThemePermissionWindow
          address={permissions}
          onSaved={() => void themes.getState().refreshAccess()}
          onClose={() => setPermissions(null)}
        />
      )}
      <ConfirmDialog
        open={deleting !== null}
        danger
        title={DELETE_THEME_LABEL}
        message={deleting ? themeDeleteQuestion(deleting.name) : undefined}
        confirmLabel={DELETE_THEME_CONFIRM}
        cancelLabel={DELETE_THEME_CANCEL}
        onCancel={() => setDeleting(null)}
        onConfirm={() => {
          // Closes the dialog first. `deleting` still holds the old object for the rest of this
          // call, because setting the state changes only the next render, so the id below is still
          // there.
          setDeleting(null);
          if (deleting) void themes.getState().remove(deleting.id);
        }}
      />
    </div>
  );
}

export interface ThemePermissionWindowProps {
  /** The `access.permissions` of the theme. */
  address: string;
  /**
   * The tab uses this to read the access again, since a change of permissions can also change what
   * the person may do with the theme.
   */
  onSaved(): void;
  onClose(): void;
}

/** The 權限 window of one theme. */
export const ThemePermissionWindow = (props: ThemePermissionWindowProps) => (
  <MediaPermissionWindow
    {...props}
    emptyNote={noneWords('還沒有加入任何對象。只有擁有者能使用這個主題。')}
    moveNote={noneWords('主題裡的參考圖片會一起移過去。')}
  />
);
