/** A listener that keeps an event from the page's own handlers, such as a key press in a field from the shortcuts. */
export function stopEvent(event: Event): void {
  event.stopPropagation();
}
