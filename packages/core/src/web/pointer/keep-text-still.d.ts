/**
 * Text of the page may be selected, for example by Ctrl+A or by a double click beside a canvas. The browser would then
 * drag that text instead of what is on the canvas. So a click where nothing can be selected removes the selection, and
 * no drag of text or of a picture begins there. Elements that are meant to be dragged still work.
 */
export declare function keepTextStill(page: Window): () => void;
