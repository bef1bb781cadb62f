import type Konva from 'konva';

/**
 * The canvas library. Its code is imported by `StageCanvas`, `useMergedPicture` and the windows with their own stage.
 * Everything else gets it as an argument, and imports only its types.
 */
export type StageLibrary = typeof Konva;
