/** Somebody's place in a queue. */
interface Place {
  /** Comes to pass when it is his turn: never, when he leaves before. */
  turn: Promise<void>;
  leave: () => void;
}

interface Line {
  busy: number;
  waiting: (() => void)[];
}

/** Does so many things at once, and so many of one's own. Who wait take turns, however much each of them has to do. */
export class Queue {
  #busy = 0;
  /** By whose they are. Whose turn was over last stands last. */
  readonly #lines = new Map<string, Line>();

  constructor(private readonly most: { together?: number; ofOne: number }) {}

  enter(whose: string): Place {
    let begin = () => {};
    const turn = new Promise<void>((resolve) => {
      begin = resolve;
    });
    const line = this.#lines.get(whose) ?? { busy: 0, waiting: [] };
    this.#lines.set(whose, line);
    line.waiting.push(begin);
    this.#next();
    let hasLeft = false;
    const leave = () => {
      if (hasLeft) return;
      hasLeft = true;
      const place = line.waiting.indexOf(begin);
      if (place >= 0) line.waiting.splice(place, 1);
      else {
        line.busy -= 1;
        this.#busy -= 1;
      }
      this.#lines.delete(whose);
      if (line.busy + line.waiting.length > 0) this.#lines.set(whose, line);
      this.#next();
    };
    return { turn, leave };
  }

  /** One has come, or has left: so there is room for one at most. */
  #next(): void {
    const { together = Number.POSITIVE_INFINITY, ofOne } = this.most;
    if (this.#busy >= together) return;
    for (const line of this.#lines.values()) {
      const begin = line.busy < ofOne && line.waiting.shift();
      if (!begin) continue;
      line.busy += 1;
      this.#busy += 1;
      begin();
      return;
    }
  }
}
