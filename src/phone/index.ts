export type * from './Phone';
export * from './SecretStore';
export * from './shell';
