/** Known to the app's own scripts only, and another one at each start. The scripts of a code bundle carry it. */
export const scriptNonce = crypto.getRandomValues(new Uint32Array(4)).join('-');

/**
 * From now on a script runs only when another script has added it. Markup that should get past its checks runs nothing,
 * and sends no form away.
 */
export function refuseScriptsInMarkup(): void {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = `script-src 'nonce-${scriptNonce}' 'strict-dynamic'; object-src 'none'; base-uri 'none'; form-action 'none'`;
  document.head.append(policy);
}
