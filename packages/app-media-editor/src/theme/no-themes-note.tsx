import { THEMES_FAILED, THEMES_LOADING, THEMES_RELOAD } from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Spinner } from '@velmora/ui/status/spinner';

/** In the place of an empty list of themes. `words` say that there are none, once that is known. */
export function NoThemesNote({ words }: { words: string }) {
  const { themes } = useMediaEditor().stores;
  const isLoading = useThemeState(themes, (state) => state.isLoading);
  const hasFailed = useThemeState(themes, (state) => state.hasFailed);

  if (isLoading) {
    return (
      <p role="status" className="flex items-center justify-center gap-2 py-8 text-muted">
        <Spinner size="4" />
        {THEMES_LOADING}
      </p>
    );
  }
  if (!hasFailed) return <p className="py-8 text-center text-muted">{words}</p>;
  return (
    <StatusText tone="warning" className="py-8 text-center">
      {THEMES_FAILED}
      <Button variant="link" className="py-0" onClick={() => void themes.getState().load()}>
        {THEMES_RELOAD}
      </Button>
    </StatusText>
  );
}
