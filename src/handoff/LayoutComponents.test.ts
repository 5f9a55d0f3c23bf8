import { expect, onTestFinished, test, vi } from 'vitest';
import { DMHandoffAllergy } from '../results/DMHandoffAllergy';
import { samplePlace } from '../testing/samplePlace';
import { signedInApp } from '../testing/signedInApp';
import { DMHandoffSectionHeader } from './DMHandoffSectionHeader';
import { LayoutComponents } from './LayoutComponents';

const entry = (comp_class: string) => ({ ...samplePlace(comp_class).comp_def, comp_class });

test('a component that can not be made leaves the others, and is tried again', async () => {
  const { app } = await signedInApp();
  const place = samplePlace('Chart');
  const page = new DMHandoffSectionHeader(app, place);
  const components = new LayoutComponents(page, { componentsChanged() {}, sectionWished() {} });
  onTestFinished(() => components.clear());
  const failing = vi.spyOn(DMHandoffAllergy.prototype, 'init').mockImplementation(() => {
    throw new Error('odd options');
  });

  app.config.const_acuity_element_type_id = '0' as unknown as number; // nothing could ever be loaded there
  const classes = ['AllergyComponent', 'CoverageComponent', 'AcuityComponent', 'constructor'];
  const compdef = classes.map(name => entry(`k7r.daxel.${name}`));
  const layout = { page_id: 1, compdef, mobile_no_datapage_error_ind: 0, mobile_no_quickview_error_ind: 0 };
  components.setUp(layout, place);
  expect(components.all.map(({ className }) => className)).toEqual(['DMHandoffCoverage']);
  expect(components.haveFailed).toBe(true);

  failing.mockRestore();
  expect(components.retry()).toBe(true);
  expect(components.all).toHaveLength(2);
  expect(components.haveFailed).toBe(false);
});
