import './tokens.css';

export * from './Icon';
export * from './Markup';
