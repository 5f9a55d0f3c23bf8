// In place of src/screens.ts: all screens, and the earlier inbox with them. No screen opens it.
import '../screens';
import { registerScreens } from '../start';
import { DMInbox } from './DMInbox';

const classes = { DMInbox };
export type EarlierClasses = typeof classes;
registerScreens(classes);
