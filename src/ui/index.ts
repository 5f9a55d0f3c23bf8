import './tokens.css';

export * from './enhance';
export * from './gestures';
export * from './Icon';
export * from './Markup';
