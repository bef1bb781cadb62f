import {
  PermissionWindow,
  type PermissionWindowProps,
} from '@velmora/app-shared/permission/permission-window';
import {
  EXECUTOR_MOVE_SECTIONS,
  EXECUTOR_PLACE_NOTE,
  executorMoveListLine,
} from '@velmora/core/permission/move-words';
import { type NoneWords } from '@velmora/core/async/read';

export interface MediaPermissionWindowProps extends Pick<
  PermissionWindowProps,
  'address' | 'emptyNote' | 'onSaved' | 'onClose'
> {
  /** The note in the move confirmation if no one loses access. */
  moveNote?: NoneWords;
}

/** The 權限 window of a 主題, a 蒐藏庫 or a design file. */
export const MediaPermissionWindow = ({ moveNote, ...window }: MediaPermissionWindowProps) => (
  <PermissionWindow
    {...window}
    title="權限"
    testName="media-permission-window"
    placeNote={EXECUTOR_PLACE_NOTE}
    move={{
      sections: EXECUTOR_MOVE_SECTIONS,
      none: moveNote,
      listLine: (_, destination) => executorMoveListLine(destination),
    }}
  />
);
