/*
 * Shows a star button, filled for a favorite page, that reports clicks through `onToggle` and is
 * disabled while offline. It keeps no state: the star changes only when the parent passes a new
 * `favorite`.
 */
import { keepFocus } from '@velmora/app-shared/editor/keep-focus';
import { favoriteWords } from '@velmora/core/document/page-menu-rows';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface FavoriteStarProps {
  favorite: boolean;
  online: boolean;
  onToggle: () => void;
}

export function FavoriteStar({ favorite, online, onToggle }: FavoriteStarProps) {
  const words = favoriteWords(favorite);
  return (
    <DisabledTooltip content={words}>
      <IconButton label={words} disabled={!online} onMouseDown={keepFocus} onClick={onToggle}>
        {favorite ? <Icon name="starFilled" className="text-warning" /> : <Icon name="star" />}
      </IconButton>
    </DisabledTooltip>
  );
}
