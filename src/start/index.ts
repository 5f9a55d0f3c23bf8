import './globals';

export { runningBundleId } from './CodeBundleLoad';
export * from './CodeBundleReverseCompatibilityTool';
export * from './checkMembership';
export * from './classes';
export * from './DMRemoteCodeLoading';
export * from './DMRouteStartPage';
export * from './K7R_Analytics_Logger';
export { loadScreens } from './loadScreens';
export * from './monitoring';
export * from './PushNotificationRegistration';
export { processedNotifications } from './processedNotifications';
export type { Settings } from './Settings';
