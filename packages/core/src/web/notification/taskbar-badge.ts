import { circleCanvas } from './alert-picture';

const SIZE = 32;

/** The red circle with a number on the taskbar button in Windows, as the data URL of a PNG. */
export function drawTaskbarBadge(
  label: string | null,
  makeCanvas = () => document.createElement('canvas'),
): string | null {
  if (!label) return null;
  const context = circleCanvas(SIZE, makeCanvas());
  if (!context) return null;
  context.fillStyle = '#dc2626';
  context.fill();
  context.fillStyle = '#ffffff';
  context.font = `bold ${label.length > 2 ? 13 : 18}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  // Digits have no part below the baseline. So they only look centred if they are drawn one pixel lower.
  context.fillText(label, SIZE / 2, SIZE / 2 + 1);
  return context.canvas.toDataURL('image/png');
}
