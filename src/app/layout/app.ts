import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { Overlays } from '../kit/dialog/overlays.ts';

@Component({ selector: 'app-root', imports: [RouterOutlet, Overlays], template: '<router-outlet /><kit-overlays />' })
export class App {}
