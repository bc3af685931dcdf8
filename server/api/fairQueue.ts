interface QueueEntry {
  /** Resolves when the task may start. Never resolves if `leave` is called before. */
  turn: Promise<void>;
  leave: () => void;
}

interface RequesterQueue {
  runningCount: number;
  waiting: (() => void)[];
}

/**
 * Limits how many tasks run at the same time, in total and for each requester. Waiting requesters take turns, however
 * many tasks each of them has.
 */
export class FairQueue {
  #runningCount = 0;
  /** By requester id, in the order in which the requesters get their next turn. */
  readonly #requesterQueues = new Map<string, RequesterQueue>();

  constructor(private readonly limits: { total?: number; perRequester: number }) {}

  enter(requesterId: string): QueueEntry {
    let start = () => {};
    const turn = new Promise<void>((resolve) => {
      start = resolve;
    });
    const requesterQueue = this.#requesterQueues.get(requesterId) ?? { runningCount: 0, waiting: [] };
    this.#requesterQueues.set(requesterId, requesterQueue);
    requesterQueue.waiting.push(start);
    this.#startNext();
    let hasLeft = false;
    const leave = () => {
      if (hasLeft) return;
      hasLeft = true;
      const position = requesterQueue.waiting.indexOf(start);
      if (position >= 0) requesterQueue.waiting.splice(position, 1);
      else {
        requesterQueue.runningCount -= 1;
        this.#runningCount -= 1;
      }
      this.#requesterQueues.delete(requesterId);
      if (requesterQueue.runningCount + requesterQueue.waiting.length > 0)
        this.#requesterQueues.set(requesterId, requesterQueue);
      this.#startNext();
    };
    return { turn, leave };
  }

  /** Starts one task at most, because it is called after each task that was added or has ended. */
  #startNext(): void {
    const { total = Number.POSITIVE_INFINITY, perRequester } = this.limits;
    if (this.#runningCount >= total) return;
    for (const requesterQueue of this.#requesterQueues.values()) {
      const start = requesterQueue.runningCount < perRequester && requesterQueue.waiting.shift();
      if (!start) continue;
      requesterQueue.runningCount += 1;
      this.#runningCount += 1;
      start();
      return;
    }
  }
}
