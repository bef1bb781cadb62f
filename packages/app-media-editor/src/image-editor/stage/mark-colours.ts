import type { MarkColours } from './scene-environment';

/** As the page has them, in a notation that the canvas library can blend from one to the other. */
export function markColoursOf(container: HTMLElement): MarkColours {
  const style = getComputedStyle(container);
  const colourOf = (name: string) => asRgb(style.getPropertyValue(`--color-${name}`));
  return {
    primary: colourOf('primary-500'),
    white: '#ffffff',
    canvasGuide: colourOf('sky-500'),
    layerGuide: colourOf('violet-500'),
  };
}

function asRgb(colour: string): string {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.fillStyle = colour;
  context.fillRect(0, 0, 1, 1);
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data;
  return `rgb(${red}, ${green}, ${blue})`;
}
