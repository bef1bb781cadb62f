/** A plain page of the site, as the person's browser shows it. */
export function sitePage(title: string, body: string, status = 200): Response {
  const html = `<!doctype html>
<html lang="zh-Hant"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)} - Velmora</title><link rel="icon" href="data:,">
<style>
  :root { color-scheme: light dark; font: 1rem/1.75 system-ui, "Noto Sans CJK TC", sans-serif }
  body { max-width: 26rem; margin: 12vh auto; padding: 0 1.5rem }
  h1 { font-size: 1.25rem }
  form { display: grid; gap: .5rem }
  button { font: inherit; text-align: start; padding: .5rem .875rem; border: 1px solid #8886; border-radius: .375rem; background: none; color: inherit }
  button:hover { background: #8882 } .quiet { border-color: transparent; opacity: .8 }
</style>
<h1>${escapeHtml(title)}</h1>
${body}`;
  return new Response(html, { status, headers: { 'content-type': 'text/html; charset=utf-8' } });
}

export const escapeHtml = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${character.codePointAt(0)};`);
