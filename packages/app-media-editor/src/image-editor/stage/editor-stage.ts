import type Konva from 'konva';

/** One sheet lies over the other, each on a canvas of its own. */
export interface Sheet {
  /** Holds all that is drawn. It is moved and scaled with the canvas, so that its children are in canvas units. */
  scene: Konva.Group;
}

export interface EditorStage {
  /** Without a size until it is placed. */
  stage: Konva.Stage;
  /** The layers of the design. */
  layers: Sheet;
  /** Frames, handles, snap guides and the brush ring. */
  marks: Sheet;
}
