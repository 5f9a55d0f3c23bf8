import type { Stop } from '../../src/phone';

/** Something the phone asks its user. Tests and the phone's overlay answer it. */
export class Question<Asked, Answer> {
  private readonly _open: { asked: Asked; settle: (answer: Answer) => void }[] = [];
  private readonly _watchers = new Set<() => void>();

  /** What is being asked now. */
  get asked(): Asked | undefined {
    return this._open[0]?.asked;
  }

  ask(asked: Asked): Promise<Answer> {
    return new Promise(settle => {
      this._open.push({ asked, settle });
      this._tell();
    });
  }

  /** Waits until the phone asks, if it hasn't yet. */
  async answer(answer: Answer): Promise<void> {
    if (!this._open[0]) {
      await new Promise<void>(asked => {
        const stop = this.watch(() => {
          stop();
          asked();
        });
      });
    }
    this._open.shift()?.settle(answer);
    this._tell();
  }

  watch(watcher: () => void): Stop {
    this._watchers.add(watcher);
    return () => this._watchers.delete(watcher);
  }

  private _tell(): void {
    for (const watcher of [...this._watchers]) watcher();
  }
}
