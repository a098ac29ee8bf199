import { Component } from '@angular/core';

/** The home page. */
@Component({ selector: 'app-project-dashboard', template: '' })
export class ProjectDashboardComponent {}
