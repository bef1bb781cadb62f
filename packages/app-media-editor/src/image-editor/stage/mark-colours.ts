import { hexOfColour } from './hex-of-colour';
import type { MarkColours } from './scene-environment';

/**
 * Returns the colours of the frames, handles and guides that are drawn over the layers. They are those of the page, in a
 * notation that the canvas library can use for transitions.
 */
export function markColoursOf(container: HTMLElement): MarkColours {
  const style = getComputedStyle(container);
  const colourOf = (name: string) => hexOfColour(style.getPropertyValue(`--color-${name}`));
  return {
    primary: colourOf('primary-500'),
    white: '#ffffff',
    canvasGuide: colourOf('sky-500'),
    layerGuide: colourOf('violet-500'),
  };
}
