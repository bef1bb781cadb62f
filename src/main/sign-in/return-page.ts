/*
 * Fills one HTML page with one of two results. A boolean alone makes the choice, so nothing from
 * the browser's request gets into the markup. The title, the text, the mark and the class that
 * colours the mark all follow that same choice, and the logo and the styles are written into the
 * string as well.
 */
import { LOGO_HTML } from '@velmora/core/brand/logo';
import { icons } from '@velmora/core/look/icons';

const VARIANTS = {
  signedIn: { title: '已登入', line: '登入完成，可以關閉這個分頁，回到 Velmora。', mark: icons.check },
  notSignedIn: { title: '沒有登入', line: '這次沒有登入，請回到 Velmora 再試一次。', mark: icons.x },
};

/**
 * The page that the browser shows after it has returned from the sign-in. It loads no further files, because the
 * server that sends it serves nothing else and is closed directly afterwards.
 */
export function returnPage(signedIn: boolean): string {
  // The receiver passes whether the query has a code: code=1 gives the first variant, and
  // error=access_denied the second.
  const { title, line, mark } = signedIn ? VARIANTS.signedIn : VARIANTS.notSignedIn;
  // The class names below must match the selectors in STYLES, or the mark loses its colours.
  // STYLES is declared after this function, which works because it has its value by the time the
  // page is requested.
  return `<!doctype html>
<html lang="zh-Hant">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="color-scheme" content="dark">
<title>${title} - Velmora</title>
<style>${STYLES}</style>
</head>
<body>
<main>
<header>${LOGO_HTML}<span>Velmora</span></header>
<hr>
<p class="${signedIn ? 'signed-in' : 'not-signed-in'}"><span class="mark">${mark}</span>${line}<i></i></p>
</main>
</body>
</html>`;
}

/** The colours are those of the dark theme. */
const STYLES = `
:root { color-scheme: dark; }
body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: oklch(0.205 0.003 80);
  color: oklch(0.925 0.005 80); font: 15px/1.6 -apple-system, 'Segoe UI', 'PingFang TC', 'Microsoft JhengHei UI',
  'Noto Sans CJK TC', 'Noto Sans TC', sans-serif; }
main { width: min(440px, calc(100vw - 48px)); }
header { display: flex; align-items: center; gap: 10px; font-size: 20px; font-weight: 600; }
header svg { width: 28px; height: 28px; color: oklch(0.715 0.076 197); }
hr { margin: 20px 0; border: 0; border-top: 1px solid oklch(0.335 0.006 80); }
p { margin: 0; padding: 16px; display: flex; align-items: center; gap: 12px; border-radius: 10px;
  background: oklch(0.23 0.003 80); border: 1px solid oklch(0.335 0.006 80); }
.mark { flex: none; display: grid; place-items: center; width: 28px; height: 28px; border-radius: 6px; }
.signed-in .mark { background: oklch(0.305 0.03 150); color: oklch(0.82 0.069 150); }
.not-signed-in .mark { background: oklch(0.305 0.045 28); color: oklch(0.818 0.103 28); }
i { flex: none; width: 8px; height: 8px; background: oklch(0.715 0.076 197); animation: blink 1.2s steps(2) infinite; }
@keyframes blink { 50% { opacity: 0; } }
@media (prefers-reduced-motion: reduce) { i { animation: none; } }
`;
