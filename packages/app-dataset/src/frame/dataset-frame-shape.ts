/*
 * Gives the app and its loading screen the same outer layout.
 */
import { viewFrameShape } from '@velmora/app-shared/table-view/view-frame-shape';

export const DATASET_FRAME_SHAPE = viewFrameShape('dataset', 'flex flex-col overflow-hidden');
