import { registerScreens } from './start';

registerScreens({});
