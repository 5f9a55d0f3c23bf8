import { DMNotifyComponent } from '../alerts/DMNotifyComponent';
import type { DAXELMobile } from '../app/DAXELMobile';
import { isHeader } from '../chart/layout';
import type { DMHandoffPageComponent, PageComponentPlace } from '../chart/PageComponent';
import type { ComponentDefinition, PageLayout } from '../chart/resources';
import { DMHandoffInputCheckbox } from '../fields/DMHandoffInputCheckbox';
import { DMHandoffInputCheckList } from '../fields/DMHandoffInputCheckList';
import { DMHandoffInputDropdown } from '../fields/DMHandoffInputDropdown';
import { DMHandoffInputEventList } from '../fields/DMHandoffInputEventList';
import { DMHandoffInputHistoryList } from '../fields/DMHandoffInputHistoryList';
import { DMHandoffInputText } from '../fields/DMHandoffInputText';
import { DMHandoffInputTextBox } from '../fields/DMHandoffInputTextBox';
import type { ComponentOptions } from '../framework';
import { DMHandoffAcuityComponent } from '../plans/DMHandoffAcuityComponent';
import { DMHandoffDischargePlan } from '../plans/DMHandoffDischargePlan';
import { DMHandoffIssuePlanList } from '../plans/DMHandoffIssuePlanList';
import { DMHandoffMedsList } from '../plans/DMHandoffMedsList';
import { DMHandoffProblemDiagnosis } from '../plans/DMHandoffProblemDiagnosis';
import { DMQuickView } from '../quickview/DMQuickView';
import { DMHandoffAllergy } from '../results/DMHandoffAllergy';
import { DMHandoffCeResult } from '../results/DMHandoffCeResult';
import { DMHandoffFishboneComponent } from '../results/DMHandoffFishboneComponent';
import { DMHandoffIntakeOutput } from '../results/DMHandoffIntakeOutput';
import { DMHandoffOrders } from '../results/DMHandoffOrders';
import { DMHandoffProcedureList } from '../results/DMHandoffProcedureList';
import { DMHandoffTLD } from '../results/DMHandoffTLD';
import { DMHandoffCoverage } from './DMHandoffCoverage';
import { DMHandoffSectionHeader } from './DMHandoffSectionHeader';
import { DMHandoffTaskList } from './DMHandoffTaskList';

type PageComponentClass = new (
  parent: DAXELMobile,
  /** The quick view gets the whole layout too. */
  data: PageComponentPlace & { page_layout?: PageLayout },
  options?: ComponentOptions<{ element_options: string }>,
) => DMHandoffPageComponent;

// To add a component: its class here.

/** By the `comp_class` of a layout's entry. */
const classes = new Map<string, PageComponentClass>([
  ['k7r.daxel.AcuityComponent', DMHandoffAcuityComponent],
  ['k7r.daxel.AllergyComponent', DMHandoffAllergy],
  ['k7r.daxel.CeResultComponent', DMHandoffCeResult],
  ['k7r.daxel.CoverageComponent', DMHandoffCoverage],
  ['k7r.daxel.DischPlanComponent', DMHandoffDischargePlan],
  ['k7r.daxel.FishboneComponent', DMHandoffFishboneComponent],
  ['k7r.daxel.IOTableComponent', DMHandoffIntakeOutput],
  ['k7r.daxel.MedComponent', DMHandoffMedsList],
  ['k7r.daxel.NotifyComponent', DMNotifyComponent],
  ['k7r.daxel.OrdersComponent', DMHandoffOrders],
  ['k7r.daxel.ProblemComponent', DMHandoffProblemDiagnosis],
  ['k7r.daxel.ProcedureComponent', DMHandoffProcedureList],
  ['k7r.daxel.QuickView', DMQuickView],
  ['k7r.daxel.TaskListComponent', DMHandoffTaskList],
  ['k7r.daxel.TLDComponent', DMHandoffTLD],
]);

/** Of `k7r.daxel.InputComponent`, by its `element_type`. */
const inputClasses = new Map<string, PageComponentClass>([
  ['CHECKBOX', DMHandoffInputCheckbox],
  ['CHECKLIST', DMHandoffInputCheckList],
  ['DROPDOWN', DMHandoffInputDropdown],
  ['EVENTLIST', DMHandoffInputEventList],
  ['HISTORYLIST', DMHandoffInputHistoryList],
  ['ISSUEPLANLIST', DMHandoffIssuePlanList],
  ['TEXT', DMHandoffInputText],
  ['TEXTBOX', DMHandoffInputTextBox],
]);

/** Nothing: the entry has no component in the app. */
export function componentClass(entry: ComponentDefinition): PageComponentClass | undefined {
  if (isHeader(entry)) return DMHandoffSectionHeader;
  if (entry.comp_class !== 'k7r.daxel.InputComponent') return classes.get(entry.comp_class);
  return inputClasses.get(entry.daxel_options.element_type ?? '');
}
