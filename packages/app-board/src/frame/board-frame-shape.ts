/*
 * Holds the MainShell props shared by the board and its loading screen.
 */
import { viewFrameShape } from '@velmora/app-shared/table-view/view-frame-shape';

export const BOARD_FRAME_SHAPE = viewFrameShape('board', 'flex flex-col overflow-hidden');
