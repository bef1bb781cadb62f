import { THEMES_FAILED, THEMES_LOADING, THEMES_RELOAD } from '@velmora/core/media-editor/theme/theme-words';
import { failedRead, type NoneWords, READING, loadedRead } from '@velmora/core/async/read';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { ReadLine } from '@velmora/ui/status/read-line';

/** Shown in place of an empty list of themes. */
export function NoThemesNote({ none }: { none: NoneWords }) {
  const { themes } = useMediaEditor().stores;
  const isRead = useThemeState(themes, ({ isLoading, hasLoaded }) => hasLoaded && !isLoading);
  const hasFailed = useThemeState(themes, (state) => state.hasFailed);
  const failed = failedRead(THEMES_FAILED, () => void themes.getState().load());
  return (
    <ReadLine
      read={!isRead ? READING : hasFailed ? failed : loadedRead([])}
      none={none}
      reading={THEMES_LOADING}
      againWords={THEMES_RELOAD}
      centered
      className="py-8"
    />
  );
}
