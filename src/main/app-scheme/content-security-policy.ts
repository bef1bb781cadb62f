/**
 * The policy on every page of the program. Scripts come from the program alone. The hosts of the live socket, of the
 * sync service and of the media are only known once the site has named them, so any secure address may be reached;
 * a site on this computer, as in development, is reached without encryption.
 */
export function desktopContentSecurityPolicy(siteAddress: string): string {
  const site = new URL(siteAddress);
  const isUnencrypted = site.protocol === 'http:';
  const ifUnencrypted = (...sources: string[]) => (isUnencrypted ? sources : []);
  const thisComputer = ifUnencrypted('http://localhost:*', 'http://127.0.0.1:*');

  const directives: [name: string, sources: string[]][] = [
    ['default-src', ["'self'"]],
    ['script-src', ["'self'", "'wasm-unsafe-eval'"]],
    // The editors write style attributes.
    ['style-src', ["'self'", "'unsafe-inline'"]],
    ['img-src', ["'self'", 'data:', 'blob:', 'https:', ...ifUnencrypted(site.origin)]],
    ['font-src', ["'self'", 'data:']],
    ['media-src', ["'self'", 'blob:', 'https:', ...thisComputer]],
    [
      'connect-src',
      ["'self'", site.origin, 'https:', 'wss:', 'data:', 'blob:', ...ifUnencrypted('ws:'), ...thisComputer],
    ],
    ['worker-src', ["'self'", 'blob:']],
    ['frame-src', ["'none'"]],
    ['frame-ancestors', ["'none'"]],
    ['base-uri', ["'self'"]],
    ['form-action', ["'self'"]],
    ['object-src', ["'none'"]],
  ];
  return directives.map(([name, sources]) => `${name} ${sources.join(' ')}`).join('; ');
}
