// In place of src/screens.ts: all screens, and the earlier inbox with them. `npm run build -- src/earlierinbox/screens.ts` packs
// them, or `npm run bundle` with the same entry. No screen opens it, as both inboxes would answer the same notifications:
// who wants it opens `new (screenClass('DMInbox'))(app).render()`.
import '../screens';
import { registerScreens } from '../start';
import { DMInbox } from './DMInbox';

const classes = { DMInbox };
export type EarlierClasses = typeof classes;
registerScreens(classes);
