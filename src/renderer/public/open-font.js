// On Linux the page stands still for about 60 ms while the browser opens the theme's Chinese font. This script is
// small and comes first, so that this happens while the page's own script is still being fetched.
{
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context.font = "1rem 'Noto Sans CJK TC'";
  context.measureText('a');
}
