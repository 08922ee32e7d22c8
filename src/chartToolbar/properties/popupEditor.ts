// The form for one part of a chart. `layouts/` lists the rows of the common parts and `items/` draws them; any other
// part gets a form from its type (`schemaForm`). Rows hold no values: they read the document again after each change.
import { isRecord } from "../../base/fieldsOf";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import { element } from "../../ui/element";
import type { Editor, EditorNode, PropertyHost } from "./editorContext";
import { renderItem } from "./items/renderItem";
import { compactLayoutFor } from "./layouts/compactLayout";
import type { CompactLayoutItem } from "./layouts/layoutItems";
import { contextForPath, descend, pathStartsWith, type TypedNode, valueAtPath } from "./modelTyping";
import { stableStringify } from "./options/optionSpec";
import { injectPropertyStyles } from "./propertyStyles";
import { createSection, renderChartTypeSection, renderValue } from "./schemaForm";

export interface PopupEditorOptions extends PropertyHost {
  node: EditorNode;
  /** A button was pressed after which the popup closes. */
  onActionRun?(): void;
}

/** Rows that are added and removed together. */
interface RowGroup {
  readonly elements: readonly Element[];
  readonly watchers: readonly (() => void)[];
  readonly typing: readonly (() => void)[];
  readonly life: AbortController;
}

export class PopupEditor {
  readonly el = element("div", "qd-editor");

  private readonly section: HTMLElement | undefined;
  /** Keyed by the layout item that they were drawn for. */
  private itemRows = new Map<string, RowGroup>();
  private readonly fixedRows: RowGroup;
  private labelCount = 0;
  private isSyncing = false;

  constructor(private readonly options: PopupEditorOptions) {
    injectPropertyStyles();
    const { node } = options;
    const layout = compactLayoutFor(node, this.model());
    this.section = layout && this.el.appendChild(createSection(layout.title));
    if (layout) this.showItems(layout.main);
    this.fixedRows = this.drawRows((editor, container) => {
      if (!layout) renderValue(editor, container, node.type, node);
      renderChartTypeSection(editor, container, node);
    });
    this.el.append(...this.fixedRows.elements);
  }

  /** Shows the present document. Rows that are no longer needed are removed; all others keep focus and caret. */
  sync(): void {
    // Removing a field that is being typed into makes it write.
    if (this.isSyncing || this.fixedRows.life.signal.aborted) return;
    this.withoutSync(() => {
      const layout = this.section && compactLayoutFor(this.options.node, this.model());
      if (layout) this.showItems(layout.main);
      for (const { watchers } of this.rows()) for (const show of watchers) show();
    });
  }

  /** Writes what is being typed, for a copy of the document: the rows keep showing the document itself. */
  writeTyping(): void {
    this.withoutSync(() => {
      for (const { typing } of this.rows()) for (const write of typing) write();
    });
  }

  /** Closes the menus and pickers that its rows have open. */
  dispose(): void {
    for (const { life } of this.rows()) life.abort();
  }

  private withoutSync(work: () => void): void {
    this.isSyncing = true;
    try {
      work();
    } finally {
      this.isSyncing = false;
    }
  }

  private rows(): readonly RowGroup[] {
    return [...this.itemRows.values(), this.fixedRows];
  }

  private showItems(items: readonly CompactLayoutItem[]): void {
    const wanted = new Map(items.map((item) => [stableStringify(item), item]));
    for (const [key, { elements, life }] of this.itemRows) {
      if (wanted.has(key)) continue;
      life.abort();
      for (const row of elements) row.remove();
    }
    const shown = new Map<string, RowGroup>();
    let previous: Element | null | undefined = this.section?.querySelector(":scope > .qd-section-header");
    for (const [key, item] of wanted) {
      const kept = this.itemRows.get(key);
      const rows = kept ?? this.drawRows((editor, container) => renderItem(editor, container, item));
      if (!kept && previous) previous.after(...rows.elements);
      else if (!kept) this.section?.prepend(...rows.elements);
      previous = rows.elements.at(-1) ?? previous;
      shown.set(key, rows);
    }
    this.itemRows = shown;
  }

  private drawRows(draw: (editor: Editor, container: HTMLElement) => void): RowGroup {
    const host = this.options;
    const life = new AbortController();
    const watchers: (() => void)[] = [];
    const typing: (() => void)[] = [];
    const container = element("div");
    draw(
      {
        host,
        signal: life.signal,
        model: () => this.model(),
        shown: (path) => host.getValue(path),
        stored: (path) => valueAtPath(this.model(), path),
        isMixed: (path) => host.isMixed?.(path) ?? false,
        write: (path, value) => {
          host.onChange(path, value);
          this.sync();
        },
        changeFormat: (path, change) => {
          host.onFormatChange(path, change);
          this.sync();
        },
        watch: (show) => {
          watchers.push(show);
          show();
        },
        onCopyTyping: (write) => void typing.push(write),
        typeAtPath: (path) => this.typeAtPath(path),
        nextLabelId: () => `qd-editor-label-${++this.labelCount}`,
        onActionRun: () => host.onActionRun?.(),
      },
      container,
    );
    return { elements: [...container.children], watchers, typing, life };
  }

  /** Under the edited part, types follow from its own: the document's say less about Gantt and Harvey ball parts. */
  private typeAtPath(path: ModelPath): TypedNode {
    const { node } = this.options;
    if (!pathStartsWith(path, node.path)) return contextForPath(this.model(), path);
    return descend(
      { path: node.path, type: node.type, value: node.value, depth: node.depth },
      path.slice(node.path.length),
    );
  }

  private model(): ChartModel {
    return documentOf(this.options);
  }
}

export function documentOf(host: Pick<PropertyHost, "getValue">): ChartModel {
  const root = host.getValue([]);
  if (!isChartModel(root)) throw new Error("A property panel needs the chart document at the empty path.");
  return root;
}

function isChartModel(value: unknown): value is ChartModel {
  return isRecord(value) && isRecord(value.table) && isRecord(value.spec);
}
