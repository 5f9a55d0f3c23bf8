import './tokens.css';

export * from './Icon';
export * from './Markup';
export * from './enhance';
export * from './gestures';
