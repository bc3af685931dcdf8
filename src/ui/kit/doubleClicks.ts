/** As long as systems wait for the second press of a double click, and as far as a hand strays between them. */
const BETWEEN_MS = 500;
const STRAYS_PX = 5;

const CONTROL = "a, button, input, label, select, textarea, tr, [role=option], [role^=menuitem]";
const SWITCH = "[role=switch], [role=checkbox], [aria-pressed]";
/** What opens by one press and closes by the next. */
const OPENER = "button[aria-expanded]";

/** The last press that counted, and the control that took it. None did where nothing was drawn yet. */
let last: { press: PointerEvent; control: Element } | undefined;
let isStray = false;

/**
 * Many people double-click what takes one click. By the second press another screen or a dialog may have come up under
 * the pointer. That isn't meant: it would close the dialog, or switch what happens to be there.
 */
function isMeantForLast({ button, timeStamp, clientX, clientY, target }: PointerEvent): boolean {
  if (button !== 0 || !last) return false;
  if (last.control.contains(target as Node) && !last.control.matches(OPENER)) return false;
  const { press } = last;
  const distance = Math.hypot(clientX - press.clientX, clientY - press.clientY);
  return timeStamp - press.timeStamp < BETWEEN_MS && distance < STRAYS_PX;
}

const ignore = (event: Event) => {
  event.preventDefault();
  event.stopImmediatePropagation();
};

function ignoreStray(event: UIEvent) {
  // A click without a press comes from the keyboard.
  if (isStray && !(event.type === "click" && event.detail === 0)) ignore(event);
}

let isSecond = false;
/** Whether the press before this one came to a control: else there is nothing that this one could do twice. */
let isAfterOne = false;

/** The last key, if it pressed a button. */
let lastKey: { key: string; button: Element; timeStamp: number } | undefined;
let isSecondKey = false;

/** The focus stays where it was, or goes on by itself when that is gone. Who has moved it means another button. */
function isPressedTwice({ key, timeStamp, target }: KeyboardEvent): boolean {
  const before = lastKey;
  // While its button is disabled, nothing has the focus, and some go on pressing.
  const button = before && target === document.body ? before.button : (target as Element);
  lastKey = button.matches("button") && /^(Enter| )$/.test(key) ? { key, button, timeStamp } : undefined;
  const isAgain = lastKey && before?.key === key && timeStamp - before.timeStamp < BETWEEN_MS;
  return !!isAgain && (before.button === button || !before.button.isConnected);
}

/**
 * Whether the second press of a double click is what runs this, or a key that was pressed twice. It may turn pages and
 * add lines, but it saves nothing: by then a button that ends the day may stand where the one that began it was.
 */
export const isSecondPress = (): boolean => isSecond;

function onClick(click: MouseEvent) {
  const isByKey = click.detail === 0;
  if (isByKey ? !isSecondKey : click.detail < 2 || !isAfterOne) return;
  isSecond = true;
  // What the click submits, or a label passes on, comes in the same turn.
  setTimeout(() => {
    isSecond = false;
  });
  if (!isByKey && (click.target as Element).closest(SWITCH)) ignore(click);
}

/** Held down, Enter presses a button thirty times a second. In a long text it begins new lines. */
function ignoreHeldEnter(event: KeyboardEvent) {
  // Keys come before timers: this is a press of its own, and so is the next.
  isSecond = false;
  last = undefined;
  if (!event.repeat) isSecondKey = isPressedTwice(event);
  const { key, repeat, ctrlKey, metaKey, target } = event;
  if (key !== "Enter" || !repeat) return;
  const isWriting = target instanceof HTMLTextAreaElement || (target as HTMLElement).isContentEditable;
  if (!isWriting || ctrlKey || metaKey) ignore(event);
}

/** A press beside a dialog closes it. While a list is open, it closes that alone, wherever it was aimed. */
const controlOf = (target: Element): Element | null => {
  const isBeside = target.matches("body:not(:has([data-radix-popper-content-wrapper])) > [data-blurs-page]");
  return isBeside ? target : target.closest(CONTROL);
};

const onPress = (press: PointerEvent) => {
  // A label passes its click on as if it came from a key.
  isSecondKey = false;
  isStray = isMeantForLast(press);
  if (isStray) {
    // Some press five times.
    last = { ...last!, press };
    return;
  }
  isAfterOne = last !== undefined;
  const control = controlOf(press.target as Element);
  last = control ? { press, control } : undefined;
};

window.addEventListener("pointerdown", onPress, true);
for (const type of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"] as const) {
  window.addEventListener(type, ignoreStray, true);
}
window.addEventListener("click", onClick, true);
window.addEventListener("keydown", ignoreHeldEnter, true);
