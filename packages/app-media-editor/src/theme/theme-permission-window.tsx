import { noneWords } from '@velmora/core/async/read';
import { MediaPermissionWindow } from '../group/media-permission-window';

export interface ThemePermissionWindowProps {
  /** The `access.permissions` of the theme. */
  address: string;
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
