import type Konva from 'konva';

/**
 * The canvas library. Only `StageCanvas` and the windows with their own stage import its code. Everything else gets it
 * as an argument, and imports only its types.
 */
export type StageLibrary = typeof Konva;
