import { expect, test } from 'vitest';
import { Markup, markup, sanitise } from './Markup';

test('what is inserted into markup is text, unless it is markup itself', () => {
  const name = `O'Hara <img src=x onerror="alert(1)">`;
  const list = ['a&b', 'c'].map(item => markup`<li>${item}</li>`);
  const element =
    markup`<section title="${name}"><b>${name}</b><ul>${list}</ul>${null}${false}${0}</section>`.toElement();

  expect(element.querySelector('img')).toBeNull();
  expect(element.title).toBe(name);
  expect(element.querySelector('b')?.textContent).toBe(name);
  expect([...element.querySelectorAll('li')].map(item => item.textContent)).toEqual(['a&b', 'c']);
  expect(element.lastChild?.textContent).toBe('0');
});

test.each([
  ['what could run', '<p onclick="x()">K <b>2.9</b><script>x()</script></p>', '<p>K <b>2.9</b></p>'],
  ['a style sheet for the whole page', '<p>K 2.9</p><style>p { display: none }</style>', '<p>K 2.9</p>'],
  ['a form that leaves the page', '<form action="https://example.org"><b>K 2.9</b></form>', '<b>K 2.9</b>'],
  [
    'a tap on a button of the page',
    '<b data-action="sign" data-unit="4W">K 2.9</b>',
    '<b data-unit="4W">K 2.9</b>',
  ],
  [
    'a press of a button elsewhere',
    '<label for="sign">K <b id="unit">2.9</b></label>',
    '<label>K <b>2.9</b></label>',
  ],
  ['a popover over the page', '<p popover>K 2.9</p>', '<p>K 2.9</p>'],
  ['a remark beside a value', '<p>Troponin &lt;0.04<!-- final --></p>', '<p>Troponin &lt;0.04</p>'],
  ['a link that runs', '<a href="javascript:x()">see</a>', '<a>see</a>'],
  [
    'a link that leaves the page',
    '<a href="https://example.org">see</a>',
    '<a href="https://example.org" target="_blank" rel="noopener noreferrer">see</a>',
  ],
  [
    'a link in a drawing that leaves the page',
    '<svg><a xlink:href="https://example.org"><text>see</text></a></svg>',
    '<svg><a xlink:href="https://example.org" target="_blank" rel="noopener noreferrer"><text>see</text></a></svg>',
  ],
])('foreign markup keeps its text and loses %s', (_what, html, clean) => {
  expect(sanitise(html).toString()).toBe(clean);
});

test('foreign markup keeps the attributes that its reader asks for, whatever their text', () => {
  const html = `<div field="flowsheet" names=" ['Sodium: serum'] " onclick="x()"></div>`;
  expect(sanitise(html).toString()).toBe('<div></div>');
  const kept = sanitise(html, { keep: ['field', 'names'] }).toElement();
  expect(kept.getAttributeNames()).toEqual(['field', 'names']);
  expect(kept.getAttribute('names')).toBe(" ['Sodium: serum'] ");
});

test('a strict reading keeps formatted text alone', () => {
  const html =
    '<p id="a" class="b" style="color:red" data-x="1" aria-label="c"><b>K</b> <a href="https://example.org">2.9</a><img src="https://example.org/x.png"></p>';
  expect(sanitise(html, { strict: true }).toString()).toBe('<p><b>K</b> 2.9</p>');
});

test.each([
  ['<strike>Heparin</strike>', '<strike>Heparin</strike>'],
  ['<span style="text-decoration:line-through red">Heparin</span>', '<span><s>Heparin</s></span>'],
  [
    '<ul style="text-decoration: line-through"><li>Heparin</li></ul> Aspirin',
    '<ul><li><s>Heparin</s></li></ul> Aspirin',
  ],
  ['10<span style="font-size:60%; vertical-align: super">9</span>/L', '10<span><sup>9</sup></span>/L'],
  ['CO<span style="vertical-align:sub">2</span>', 'CO<span><sub>2</sub></span>'],
  ['<dl><dd>4</dd><dd class="a">10 units</dd></dl>', '<div><div>4</div><div>10 units</div></div>'],
  [
    '<dl><dd style="text-decoration: line-through">Heparin<dd>Warfarin</dl>',
    '<div><div><s>Heparin</s></div><div>Warfarin</div></div>',
  ],
  ['<ol class="a" start="3"><li>Heparin</li></ol>', '<ol start="3"><li>Heparin</li></ol>'],
  [
    '<table><tbody><tr><td rowspan="2" width="9">Monday</td><td>K 3.0</td></tr><tr><td>Na 140</td></tr></tbody></table>',
    '<table><tbody><tr><td rowspan="2">Monday</td><td>K 3.0</td></tr><tr><td>Na 140</td></tr></tbody></table>',
  ],
])(
  'what is struck out, raised, lowered, numbered or apart stays so in a strict reading: %s',
  (html, clean) => {
    expect(sanitise(html, { strict: true }).toString()).toBe(clean);
  },
);

test('nobody else can make markup', () => {
  expect(() => new Markup('<script>', Symbol('markup'))).toThrow(TypeError);
});
