export * from './desktopCamera';
export type * from './Phone';
export * from './SecretStore';
export * from './shell';
export * from './uploadFromBrowser';
