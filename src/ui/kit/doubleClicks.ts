/**
 * Two clicks are a double click if they are this close to each other in time and place, as in most operating systems.
 */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_DISTANCE_PX = 5;

const CONTROL = "a, button, input, label, select, textarea, tr, [role=option], [role^=menuitem]";
const TOGGLE = "[role=switch], [role=checkbox], [aria-pressed]";
/** The first click on such a button opens something, the second one closes it. */
const OPENER = "button[aria-expanded]";

/** The last click that wasn't ignored, and the control that it hit. Undefined if it hit no control. */
let lastClick: { press: PointerEvent; control: Element } | undefined;
let isStrayClick = false;

/**
 * Many users double-click where one click is enough. The first click may open a dialog or another screen under the
 * pointer. The second click must not reach it, because it could close the dialog or change a setting.
 */
function isStraySecondClick({ button, timeStamp, clientX, clientY, target }: PointerEvent): boolean {
  if (button !== 0 || !lastClick) return false;
  if (lastClick.control.contains(target as Node) && !lastClick.control.matches(OPENER)) return false;
  const { press } = lastClick;
  const distance = Math.hypot(clientX - press.clientX, clientY - press.clientY);
  return timeStamp - press.timeStamp < DOUBLE_CLICK_MS && distance < DOUBLE_CLICK_DISTANCE_PX;
}

const cancelEvent = (event: Event) => {
  event.preventDefault();
  event.stopImmediatePropagation();
};

/** Ignores the second click of a double click if it hits something that only appeared with the first click. */
function cancelStrayClick(event: UIEvent) {
  // A click with `detail` 0 comes from the keyboard.
  if (isStrayClick && !(event.type === "click" && event.detail === 0)) cancelEvent(event);
}

let isRepeated = false;
/** Whether the previous click hit a control. Otherwise, this click can't be the second one on a control. */
let hadControlBefore = false;

/** The last press of Enter or Space on a button. */
let lastKey: { key: string; button: Element; timeStamp: number } | undefined;
let isRepeatedKey = false;

/**
 * Stores a key press, and returns whether the same button was pressed with the same key just before. If that button has
 * been removed, the one that got the focus instead counts as the same.
 */
function registerKey({ key, timeStamp, target }: KeyboardEvent): boolean {
  const before = lastKey;
  // A disabled button has lost the focus, so the body receives further key presses.
  const button = before && target === document.body ? before.button : (target as Element);
  lastKey = button.matches("button") && /^(Enter| )$/.test(key) ? { key, button, timeStamp } : undefined;
  const isAgain = lastKey && before?.key === key && timeStamp - before.timeStamp < DOUBLE_CLICK_MS;
  return !!isAgain && (before.button === button || !before.button.isConnected);
}

/**
 * Whether the current event comes from the second click of a double click, or from a key that was pressed twice. Code
 * that saves something must ignore such events: after a click on "Punch In", the same button says "Punch Out".
 */
export const isRepeatedClick = (): boolean => isRepeated;

function detectRepeatedClick(click: MouseEvent) {
  const isByKey = click.detail === 0;
  if (isByKey ? !isRepeatedKey : click.detail < 2 || !hadControlBefore) return;
  isRepeated = true;
  // The timer runs after all events that this click causes: a button may submit its form, and a label passes the click
  // on to its control. `isRepeatedClick()` must be true for these events too.
  setTimeout(() => {
    isRepeated = false;
  });
  if (!isByKey && (click.target as Element).closest(TOGGLE)) cancelEvent(click);
}

/**
 * Also ignores Enter while it is held down, because it would click a button thirty times a second. In a text area, it
 * may add lines.
 */
function detectRepeatedKey(event: KeyboardEvent) {
  // A key press can come before the timer in `detectRepeatedClick`. It starts a new action.
  isRepeated = false;
  lastClick = undefined;
  if (!event.repeat) isRepeatedKey = registerKey(event);
  const { key, repeat, ctrlKey, metaKey, target } = event;
  if (key !== "Enter" || !repeat) return;
  const isWriting = target instanceof HTMLTextAreaElement || (target as HTMLElement).isContentEditable;
  if (!isWriting || ctrlKey || metaKey) cancelEvent(event);
}

/**
 * Finds the control that a click would trigger. The overlay around a modal counts as a control too, because a click
 * there closes the modal. It doesn't count while a list is open, because then the click closes only the list.
 */
const findControl = (target: Element): Element | null => {
  const isModalOverlay = target.matches(
    "body:not(:has([data-radix-popper-content-wrapper])) > [data-blurs-page]",
  );
  return isModalOverlay ? target : target.closest(CONTROL);
};

const detectStrayClick = (press: PointerEvent) => {
  // A label passes on its click with `detail` 0, as if it came from the keyboard.
  isRepeatedKey = false;
  isStrayClick = isStraySecondClick(press);
  if (isStrayClick) {
    // Some users click five times.
    lastClick = { ...lastClick!, press };
    return;
  }
  hadControlBefore = lastClick !== undefined;
  const control = findControl(press.target as Element);
  lastClick = control ? { press, control } : undefined;
};

window.addEventListener("pointerdown", detectStrayClick, true);
for (const type of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"] as const) {
  window.addEventListener(type, cancelStrayClick, true);
}
window.addEventListener("click", detectRepeatedClick, true);
window.addEventListener("keydown", detectRepeatedKey, true);
