const links = new RegExp(
  [
    /\b(?:https?|ftp):\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]/,
    /(?<=^|[^/])www\.\S*[-\w+&@#/%=~|]/,
    /[-\w.]+@[a-z_]+(?:\.[a-z]{2,})+/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'gim',
);

/** A message's text for the screen, with its line breaks; web and mail addresses in it are links. Nothing else in it is markup. */
export function messageNodes(text: string): Node[] {
  // Stored reports write a line break as these two signs.
  return text
    .split('\\n')
    .flatMap((line, index) => [...(index > 0 ? [document.createElement('br')] : []), ...linkedText(line)]);
}

function linkedText(line: string): Node[] {
  const nodes: Node[] = [];
  let end = 0;
  for (const { 0: found, index } of line.matchAll(links)) {
    nodes.push(document.createTextNode(line.slice(end, index)), linkTo(found));
    end = index + found.length;
  }
  nodes.push(document.createTextNode(line.slice(end)));
  return nodes;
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
