/*
 * Shows the site-wide themes as a grid of cover tiles. The list comes from the themes store, and
 * while it is empty a note takes its place, which also covers loading. From a tile, a person can
 * open the image workspace with the theme or make a copy of it. The tiles change nothing in the
 * gallery themselves but pass both actions on to the editor and its stores.
 */
import { cn } from '@velmora/core/look/cn';
import type { GlobalTheme } from '@velmora/core/media-editor/theme/style-theme';
import { THEME_GALLERY_TITLE } from '@velmora/core/media-editor/image-workspace/theme-choices';
import {
  COPY_THEME_LABEL,
  GALLERY_SUBTITLE,
  NO_COVER,
  NO_GALLERY_THEMES,
  USE_IN_WORKSPACE_LABEL,
} from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { openWithSiteWideTheme } from '@velmora/hooks/media-editor/image-workspace/card-theme-picks';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { writeInNextCard } from '../card/write-in-next-card';
import { ResultButton } from '../result/result-button';
import { NoThemesNote } from './no-themes-note';

/** The 主題畫廊, with the themes that the site offers to everybody. */
export function ThemeGallery() {
  const { themes } = useMediaEditor().stores;
  // Subscribes to this one part of the store, so the grid appears as soon as the themes have been
  // read.
  const siteWide = useThemeState(themes, (state) => state.siteWide);

  // The `TooltipBox` has to enclose the tiles: the buttons on them have just an icon, and their
  // labels become visible through it.
  return (
    <section className="mx-auto w-full max-w-7xl">
      <header role="none" className="mb-3 flex flex-wrap items-baseline justify-between gap-x-4">
        <h2 className="text-base font-semibold">{THEME_GALLERY_TITLE}</h2>
        <p className="text-xs text-muted">{GALLERY_SUBTITLE}</p>
      </header>
      {siteWide.length === 0 ? (
        <NoThemesNote none={NO_GALLERY_THEMES} />
      ) : (
        <TooltipBox options={{ placement: 'top' }}>
          <ul className="grid grid-cols-2 gap-3 sm:grid-cols-3 lg:grid-cols-4 xl:grid-cols-5">
            {siteWide.map((theme) => (
              <GalleryTile key={theme.id} theme={theme} />
            ))}
          </ul>
        </TooltipBox>
      )}
    </section>
  );
}

/**
 * One theme of the gallery. Without a cover, words fill the square, and without a description that
 * line is left out. The frame comes last and so lies over the whole tile, which is why it lets the
 * pointer through to the buttons below it.
 */
function GalleryTile({ theme }: { theme: GlobalTheme }) {
  const editor = useMediaEditor();
  const { id, name, description, coverUrl } = theme;
  // The panel appears on hover and also while something in the tile has the focus. Without the
  // second case, a person using the keyboard would move through buttons that cannot be seen.
  const shownClass = 'hover-tool group-hover/tile:hover-tool-shown group-focus-within/tile:hover-tool-shown';
  return (
    <li
      data-test="gallery-theme"
      className="group/tile relative aspect-square overflow-hidden rounded-xl bg-surface"
    >
      {coverUrl ? (
        <img
          src={coverUrl}
          alt={name}
          className="size-full object-cover transition group-hover/tile:scale-105 group-hover/tile:brightness-105"
        />
      ) : (
        <span className="flex size-full items-center justify-center text-xl text-muted">{NO_COVER}</span>
      )}
      <div className={cn('absolute inset-x-0 bottom-0 transition', shownClass)}>
        <div className="flex justify-end gap-1 p-2">
          <ResultButton
            label={USE_IN_WORKSPACE_LABEL}
            icon="wand"
            onClick={() => void openWithSiteWideTheme(editor, theme)}
          />
          <ResultButton
            label={COPY_THEME_LABEL}
            icon="copy"
            onClick={() => writeInNextCard(() => editor.stores.themes.getState().copySiteWide(id))}
          />
        </div>
        <div className="border-t border-line bg-surface-2 px-3 py-2">
          <p className="truncate font-semibold">{name}</p>
          {description && <p className="line-clamp-2 text-xs text-muted">{description}</p>}
        </div>
      </div>
      <div className="pointer-events-none absolute inset-0 rounded-xl border border-ink/10" />
    </li>
  );
}
