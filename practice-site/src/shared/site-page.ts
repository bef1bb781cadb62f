/** A plain page of the site, as the person's browser shows it. */
export function sitePage(title: string, body: string, status = 200): Response {
  // The title is escaped in both places where it stands, but `body` goes in as it is, so a caller
  // must escape every text that it puts there. An `article` element in the body also changes the
  // layout: the `body:has(article)` rule widens the page from 26rem to 42rem.
  const html = `<!doctype html>
<html lang="zh-Hant"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)} - Velmora</title><link rel="icon" href="data:,">
<style>
  :root { color-scheme: light dark; font: 1rem/1.75 system-ui, "Noto Sans CJK TC", sans-serif }
  body { max-width: 26rem; margin: 12vh auto; padding: 0 1.5rem }
  h1 { font-size: 1.25rem }
  body:has(article) { max-width: 42rem; margin-block: 3rem; overflow-wrap: anywhere } body:has(article) > h1 { font-size: 2rem }
  article h2 { font-size: 1.5rem } article h3 { font-size: 1.25rem } article h4 { font-size: 1.1rem } article p { margin-block: .5rem }
  hr { border: 0; border-top: 1px solid #8886 } article img { max-width: 100% } article pre { overflow-x: auto; padding: .75rem; border-radius: .375rem; background: #8882 }
  article table { border-collapse: collapse } th, td { border: 1px solid #8886; padding: 0 .625rem; text-align: start }
  .task { display: flex; gap: .5rem; align-items: baseline; margin-inline-start: -1.5rem } .task p { margin: 0 }
  form { display: grid; gap: .5rem }
  button { font: inherit; text-align: start; padding: .5rem .875rem; border: 1px solid #8886; border-radius: .375rem; background: none; color: inherit }
  button:hover { background: #8882 } .quiet { border-color: transparent; opacity: .8 }
</style>
<h1>${escapeHtml(title)}</h1>
${body}`;
  // The status changes nothing in the markup, so a 404 is a full page too.
  return new Response(html, { status, headers: { 'content-type': 'text/html; charset=utf-8' } });
}

/**
 * Quotes are replaced too, so the result also fits inside a quoted attribute. It all happens in
 * one pass: `<` becomes `&#60;`, and that new `&` is not escaped again. Calling it twice on a text
 * would do so and show the reference to the reader.
 */
export const escapeHtml = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${character.codePointAt(0)};`);
