import type Konva from 'konva';

/**
 * The canvas library. Only `StageCanvas` and the windows with a stage of their own import its code; whatever draws is
 * handed it, and imports the types of its nodes alone.
 */
export type StageLibrary = typeof Konva;
