import { THEMES_LOADING, THEMES_RELOAD } from '@velmora/core/media-editor/theme/theme-words';
import type { NoneWords } from '@velmora/core/async/read';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useThemesRead } from './use-themes-read';

/** Shown in place of an empty list of themes. */
export const NoThemesNote = ({ none }: { none: NoneWords }) => (
  <ReadLine
    read={useThemesRead([])}
    none={none}
    reading={THEMES_LOADING}
    againWords={THEMES_RELOAD}
    centered
    className="py-8"
  />
);
