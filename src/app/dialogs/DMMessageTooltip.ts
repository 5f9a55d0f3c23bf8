import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../../framework';
import type { DAXELMobile } from '../DAXELMobile';
import './DMMessageTooltip.css';
import type { MediatorHandlers, Notice } from '../MediatorEvents';
import template from './DMMessageTooltip.html?raw';

declare module '../MediatorEvents' {
  interface MediatorEvents {
    HideMessageTooltip: Notice;
    AppIsValidatingSiteCode: Notice;
    AppIsDownloadingCodePackage: Notice;
    AppIsCachingCodePackage: Notice;
    AppIsApplyingCodePackage: Notice;
    AppIsStarting: Notice;
  }
}

interface MessageTooltipData {
  /** The step of the start-up, an index of `headings`. */
  message_status: number;
}

const headings = [
  'Made by DAXEL',
  'Validating Site Code...',
  'Downloading Code Package...',
  'Caching Code Package...',
  'Applying Code Package...',
  'Starting App...',
];

const defaults: ComponentDefaults<DMMessageTooltip> = {
  templates: { k7r_tpl_dm_message_tooltip: template },
  uiBindings: { message_status: true },
  data: { message_status: 0 },
};

/** A bar at the foot of the page that says which step of the start-up the app is in. For screens that sites build: ours do without. */
export class DMMessageTooltip extends ComponentBase<MessageTooltipData> {
  constructor(
    parent: DAXELMobile,
    data?: Partial<MessageTooltipData> | null,
    options?: ComponentOptions | null,
  ) {
    super('DMMessageTooltip', defaults, parent, data ?? {}, options ?? {});
    this.init();
  }

  override _init(): void {
    const handlers: MediatorHandlers = {
      onHideMessageTooltip: () => this._show(0),
      onAppIsValidatingSiteCode: () => this._show(1),
      onAppIsDownloadingCodePackage: () => this._show(2),
      onAppIsCachingCodePackage: () => this._show(3),
      onAppIsApplyingCodePackage: () => this._show(4),
      onAppIsStarting: () => this._show(5),
    };
    this.parent.mediator.add('DMMessageTooltip', handlers, this);
  }

  override _render(): HTMLElement {
    const heading = headings.find((_heading, status) => status === this._data.message_status);
    return this.renderTemplate('k7r_tpl_dm_message_tooltip', { heading });
  }

  private _show(status: number): void {
    this.data.message_status = status;
  }
}
