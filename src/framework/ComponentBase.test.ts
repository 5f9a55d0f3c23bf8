import { afterEach, expect, test } from 'vitest';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '.';

const session = new AbortController();
const app: DAXELMobile = Object.assign(Object.create(null), { session: { signal: session.signal } });

afterEach(() => document.body.replaceChildren());

interface TeamData {
  name: string;
  rows: string[];
}

const defaults: ComponentDefaults<Team> = {
  templates: { team: '<section><h2>{{name}}</h2><ul>{{#rows}}<li>{{.}}</li>{{/rows}}</ul></section>' },
  data: { rows: [] },
  uiBindings: { name: ['h2'], 'rows.length': true },
};

class Team extends ComponentBase<TeamData> {
  constructor(data: Partial<TeamData>) {
    super('Team', defaults, app, data);
    this.init();
  }

  override _render(): HTMLElement {
    return this.renderTemplate('team', this._data);
  }
}

test('a component redraws the part that a change concerns', async () => {
  const team = new Team({ name: 'Cardiology' });
  document.body.append(team.render());
  const list = document.querySelector('ul');

  team.data.name = 'Oncology';
  await team.whenReady();
  expect(document.querySelector('h2')?.textContent).toBe('Oncology');
  expect(document.querySelector('ul')).toBe(list);

  team.data.rows.push('Ann');
  await team.whenReady();
  expect(document.querySelector('li')?.textContent).toBe('Ann');
});
