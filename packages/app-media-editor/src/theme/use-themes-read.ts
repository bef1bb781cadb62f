import { failedRead, heldRows, type Read } from '@velmora/core/async/read';
import { THEMES_FAILED } from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';

/** Returns `shown`, the themes that a list shows, with the information whether they have been read. */
export function useThemesRead<Theme>(shown: readonly Theme[]): Read<readonly Theme[]> {
  const { themes } = useMediaEditor().stores;
  const isRead = useThemeState(themes, ({ isLoading, hasLoaded }) => hasLoaded && !isLoading);
  const hasFailed = useThemeState(themes, (state) => state.hasFailed);
  const failed = failedRead(THEMES_FAILED, () => void themes.getState().load());
  return heldRows(shown, isRead, isRead && hasFailed && failed);
}
