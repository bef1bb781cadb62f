// Begins slow work while the browser is still loading the page's own script.

// Reads the stored sign-in, which the first request to the site needs. If the script asked for it, the response would only
// arrive after the title bar was drawn. This read does not wait while another window renews the sign-in.
window.keptSignIn = window.velmoraDesktop?.tokenVault.read();
// The script handles a failure, but perhaps so late that the browser would report it as unhandled.
window.keptSignIn?.catch(() => {});

// Loads the theme's Chinese font, which blocks the page for about 60 ms on Linux.
{
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context.font = "1rem 'Noto Sans CJK TC'";
  context.measureText('a');
}
