/** Takes back what an older bundle leaves on the start page. */
export class CodeBundleReverseCompatibilityTool {
  readonly oldIconFontPath = 'lib/icon-font/icon-font.css';

  upgradeIconFontReverseCompatibilty(): void {
    document.querySelector(`link[href="${this.oldIconFontPath}"]`)?.remove();
  }
}
