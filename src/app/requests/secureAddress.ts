const loopback = /^(localhost|.+\.localhost|127(\.\d+){3}|\[::1\])$/;

/** Nothing when it is no address. (Web views before iOS 17 have no `URL.canParse`.) */
export function parseAddress(address: string): URL | undefined {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}

/** Whether what is sent there can't be read on the way: over https, or to a server on this very machine. */
export function isSecureAddress(address: string): boolean {
  const { protocol, hostname = '' } = parseAddress(address) ?? {};
  return protocol === 'https:' || (protocol === 'http:' && loopback.test(hostname));
}
