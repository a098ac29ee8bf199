import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { NavbarComponent } from '../menu/navbar.ts';
import { ThemeOptionsPanelComponent } from '../panels/options-panel.ts';
import { QuickPanelComponent } from '../panels/quick-panel.ts';
import { FooterComponent } from './footer.ts';
import { LayoutConfig } from './layout-config.ts';
import { SidePanel } from './side-panel.ts';
import { SidePanels } from './side-panels.ts';
import { ToolbarComponent } from './toolbar.ts';

/** The application frame around every screen, arranged as the layout configuration says. */
@Component({
  selector: 'app-frame',
  imports: [
    RouterOutlet,
    ToolbarComponent,
    FooterComponent,
    NavbarComponent,
    QuickPanelComponent,
    ThemeOptionsPanelComponent,
    SidePanel,
    NgTemplateOutlet,
  ],
  templateUrl: './frame.html',
  styleUrl: './frame.css',
  host: { '[class]': 'layout().style' },
})
export class Frame {
  private readonly config = inject(LayoutConfig);
  protected readonly panels = inject(SidePanels);
  protected readonly layout = computed(() => this.config.current().layout);
  /** The first screen is there and has said whether it wants the frame: until then nobody sees one that may go again. */
  protected readonly arrived = signal(false);
  private readonly wide = signal(false);

  /** On wide windows the navigation is a part of the page, except at the left of the first layout. */
  protected readonly docked = computed(() => {
    const { style, navbar } = this.layout();
    return this.wide() && !(style === 'vertical-layout-1' && navbar.position === 'left');
  });

  /** Beneath an open drawer nothing takes the focus. */
  protected readonly covered = computed(
    () =>
      this.panels.isOpen('quickPanel') ||
      this.panels.isOpen('themeOptionsPanel') ||
      (this.panels.isOpen('navbar') && !this.docked()),
  );

  constructor() {
    const width = matchMedia('(min-width: 1280px)');
    this.wide.set(width.matches);
    width.addEventListener('change', () => this.wide.set(width.matches));
  }
}
