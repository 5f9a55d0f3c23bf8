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

test('foreign markup keeps its text and loses what could run', () => {
  const clean = sanitise(
    '<p onclick="x()">Potassium <b>2.9</b><script>x()</script><a href="javascript:x()">see</a></p>',
  ).toString();
  expect(clean).toBe('<p>Potassium <b>2.9</b><a>see</a></p>');
});

test('nobody else can make markup', () => {
  expect(() => new Markup('<script>', Symbol('markup'))).toThrow(TypeError);
});
