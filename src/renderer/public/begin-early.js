// What takes the browser long at its first time, begun while the page's own script is still being fetched.

// The kept sign-in. Asked for later, the answer would wait until the title bar is drawn, and the first request to the site
// with it. It takes no lock, so a window opens while another one is still renewing the sign-in.
window.keptSignIn = window.velmoraDesktop?.tokenVault.read();
// Whoever takes it hears of a failure, but perhaps only later.
window.keptSignIn?.catch(() => {});

// The theme's Chinese font. On Linux the page stands still for about 60 ms while it is opened.
{
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context.font = "1rem 'Noto Sans CJK TC'";
  context.measureText('a');
}
