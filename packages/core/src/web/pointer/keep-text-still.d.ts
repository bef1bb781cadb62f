/**
 * After Ctrl+A, or a double click beside a canvas, text of the page is selected. The browser takes the next pull for a drag
 * of that text, and the canvas hears no more of it. So where nothing can be selected, a press ends the selection, as a press
 * on words does, and no drag of text or of a picture begins. A drag that a part of the page offers by itself goes on.
 */
export declare function keepTextStill(page: Window): () => void;
