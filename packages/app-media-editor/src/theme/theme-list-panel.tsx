/*
 * Shows the heading of the theme list, the button that adds a theme and the groups below it.
 * Themes and the picked id are read from the store, sorted into groups by `themeGroups` and passed
 * down. Picking and sorting go straight back to the store, while deletion is handed to the parent,
 * which has to ask first.
 */
import { themeGroups } from '@velmora/core/media-editor/theme/style-theme';
import { ADD_THEME_LABEL, NO_THEMES, THEMES_TITLE } from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { NoThemesNote } from './no-themes-note';
import { ThemeListGroup } from './theme-list-group';

/**
 * The part of the page that `openToWrite` is pointed to after a theme is added.
 */
const THEME_SETTINGS = '[data-test="theme-settings-panel"]';

export interface ThemeListPanelProps {
  onAskDelete(id: string, name: string): void;
}

export function ThemeListPanel({ onAskDelete }: ThemeListPanelProps) {
  const { themes: store } = useMediaEditor().stores;
  const themes = useThemeState(store, (state) => state.themes);
  // One id for all groups, so a pick in one group clears the mark in another.
  const selectedThemeId = useThemeState(store, (state) => state.selectedThemeId);
  // If a theme was added before the list is read, it must not look like the only one.
  const isFirstRead = useThemeState(store, ({ isLoading, hasLoaded }) => isLoading && !hasLoaded);
  const { add, select, saveGroupOrder } = store.getState();

  // The `detail` of a click counts quick clicks in a row: 0 from the keyboard, 1 for a single
  // click, 2 for the second half of a double-click. Below 2 is accepted, so a double-click adds
  // one theme.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-2">
        <h2 data-test="theme-list-heading" className="text-base font-semibold">
          {THEMES_TITLE}
        </h2>
        <Button
          variant="link"
          onClick={({ detail }) => detail < 2 && openToWrite(add, THEME_SETTINGS, { replaces: true })}
        >
          <Icon name="plus" />
          {ADD_THEME_LABEL}
        </Button>
      </div>
      {isFirstRead || themes.length === 0 ? (
        <NoThemesNote none={NO_THEMES} />
      ) : (
        <div className="-m-1 flex max-h-80 flex-col gap-4 overflow-y-auto p-1">
          {themeGroups(themes).map((group) => (
            <ThemeListGroup
              key={group.key}
              group={group}
              selectedThemeId={selectedThemeId}
              onSelect={select}
              onAskDelete={onAskDelete}
              onSaveOrder={(ids) => void saveGroupOrder(ids)}
            />
          ))}
        </div>
      )}
    </div>
  );
}
