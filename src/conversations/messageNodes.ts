import { markup } from '../ui';

const links = new RegExp(
  [
    /\b(?:https?|ftp):\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]/,
    /(?<=^|[^/])www\.\S*[-\w+&@#/%=~|]/,
    /(?<![-\w.])[-\w.]+@[a-z_]+(?:\.[a-z]{2,})+/, // tried once for each word, however long that is
  ]
    .map(({ source }) => source)
    .join('|'),
  'gim',
);

/** A message's text for the screen: web and mail addresses in it are links. Nothing else in it is markup. */
export function messageNodes(text: string): Node[] {
  const nodes: Node[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(links)) {
    nodes.push(...written(text.slice(end, index)), linkTo(found));
    end = index + found.length;
  }
  nodes.push(...written(text.slice(end)));
  return nodes;
}

/** With names from right to left in elements of their own, or a dose beside them would change its place. */
function written(text: string): Node[] {
  return [...markup`${text}`.toFragment().childNodes];
}

function linkTo(address: string): HTMLAnchorElement {
  const link = document.createElement('a');
  const scheme = /^www\./i.test(address) ? 'http://' : /^\w+:\/\//.test(address) ? '' : 'mailto:';
  link.href = scheme + address;
  link.target = '_blank';
  link.rel = 'noopener noreferrer';
  link.textContent = address;
  return link;
}
